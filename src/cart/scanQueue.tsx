import { createContext, type Dispatch, type ReactNode, type SetStateAction, use, useState } from 'react'
import { ScanField } from '../ui/scanning/ScanField'

/** Scanned codes that still have to be added to a document. */
type ScanQueue = [codes: readonly string[], setCodes: Dispatch<SetStateAction<readonly string[]>>]

const Scans = createContext<ScanQueue | undefined>(undefined)

/** Keeps scanned codes when its page begins the next document: those scanned after the last one was saved belong there. */
export const ScanQueue = ({ children }: { children: ReactNode }) => (
  <Scans value={useState<readonly string[]>([])}>
    {children}
    <ScanField />
  </Scans>
)

export function useScanQueue(): ScanQueue {
  // A page without a next document needs no provider.
  const own = useState<readonly string[]>([])
  return use(Scans) ?? own
}
