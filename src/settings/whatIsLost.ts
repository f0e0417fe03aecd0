/** What an owner reads before the address of a collaborator loses its access. Only the collaborator could still send it. */
export const WHAT_IS_LOST =
  'Lo que haya vendido sin conexión se perderá: pídele antes que abra la app con internet.'
