const SERVICES = /identitytoolkit|securetoken/

/**
 * Makes failures of the sign-in service look like a lost network. At each start the SDK asks that service about the
 * account, and signs the user out after any other error: a shop couldn't open because of the cloud's trouble.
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
