// Browsers have their own zoom; see `fontScaling.android.ts`.
export {}
