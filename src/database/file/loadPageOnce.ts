// Only for browsers. What is wrong with the page's access to the file often ends with the page.

type Reason = 'in use' | 'in doubt'

const markOf = (reason: Reason) => `quimbo file ${reason}`

/**
 * Loads the page anew, and never returns. Does nothing the second time, until `endReason` is called: a trouble that stays would
 * load the page for ever.
 */
export async function loadPageOnce(reason: Reason): Promise<void> {
  if (wasLoadedFor(reason)) return
  sessionStorage.setItem(markOf(reason), 'loaded')
  window.location.reload()
  await new Promise(() => {})
}

export const wasLoadedFor = (reason: Reason): boolean => sessionStorage.getItem(markOf(reason)) !== null

export const endReason = (reason: Reason): void => sessionStorage.removeItem(markOf(reason))
