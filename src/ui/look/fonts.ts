// Android brings Roboto along; browsers get it from `fonts.web.ts`.
export {}
