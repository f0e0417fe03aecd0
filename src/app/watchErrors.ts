/** Hears of every error that nobody caught. A fatal one ends the app only after `keep` is done. */
export function watchErrors(keep: (error: unknown, isFatal?: boolean) => Promise<void>) {
  const previous = ErrorUtils.getGlobalHandler()
  ErrorUtils.setGlobalHandler(async (error, isFatal) => {
    await keep(error, isFatal)
    previous?.(error, isFatal)
  })
}
