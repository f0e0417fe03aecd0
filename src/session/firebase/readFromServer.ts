import { onSnapshot, type Query, type QuerySnapshot } from 'firebase/firestore'

/**
 * Reads a query once. Unlike `getDocsFromServer` it doesn't give up without a connection, but waits for one; call
 * `stop` when the answer is there, or no longer wanted.
 */
export function readFromServer(records: Query) {
  let stop = () => {}
  const snapshot = new Promise<QuerySnapshot>((resolve, reject) => {
    stop = onSnapshot(
      records,
      { includeMetadataChanges: true },
      (answer) => {
        if (!answer.metadata.fromCache) resolve(answer)
      },
      reject,
    )
  })
  return { snapshot, stop }
}
