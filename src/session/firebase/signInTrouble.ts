const SERVICES = /identitytoolkit|securetoken/

/**
 * At each start the SDK asks the sign-in service about the account, and after any answer but a lost network it forgets
 * who is signed in. When that service has trouble of its own, its answer counts as lost: the shop must open.
 */
export function bridgeSignInTrouble() {
  const { fetch } = globalThis
  globalThis.fetch = async (request, options) => {
    const answer = await fetch(request, options)
    const hasTrouble = answer.status === 429 || answer.status >= 500
    if (hasTrouble && SERVICES.test(request instanceof Request ? request.url : String(request))) {
      throw new TypeError(`The sign-in service answered ${answer.status}`)
    }
    return answer
  }
}
