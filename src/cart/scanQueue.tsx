import { createContext, type Dispatch, type ReactNode, type SetStateAction, use, useState } from 'react'

/** Codes that were scanned and are not in a document yet. */
type ScanQueue = [codes: readonly string[], setCodes: Dispatch<SetStateAction<readonly string[]>>]

const Scans = createContext<ScanQueue | undefined>(undefined)

/** Outlives the documents of a page: what is scanned when one is done belongs to the next. */
export const ScanQueue = ({ children }: { children: ReactNode }) => (
  <Scans value={useState<readonly string[]>([])}>{children}</Scans>
)

export function useScanQueue(): ScanQueue {
  // A page without a next document needs no provider.
  const own = useState<readonly string[]>([])
  return use(Scans) ?? own
}
