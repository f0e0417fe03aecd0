/** Hears of every error that nobody caught. The page goes on after them. */
export function watchErrors(keep: (error: unknown) => Promise<void>) {
  window.addEventListener('error', ({ error }) => {
    // The browser's own complaints carry none.
    if (error != null) void keep(error)
  })
}
