import { useNavigation } from '@react-navigation/native'
import { useEffect, useRef } from 'react'
import { useScannerStore } from '../useScannerStore'

/** After so many milliseconds out of the camera's sight a code may be scanned again. */
const OUT_OF_SIGHT = 1500

/**
 * What a scanner does with the codes of one visit. The page that registered for a code gets it once the scanner has
 * gone; where none did, `search` gets it.
 */
export function useScannerVisit(search: (code: string) => Promise<unknown>) {
  const navigation = useNavigation()
  const registered = useRef(useScannerStore.getState().onScanSuccess)
  const isSearching = useRef(false)
  const answered = useRef({ code: '', seenAt: 0 })

  useEffect(
    () => () => {
      const { onScanSuccess, clearOnScanSuccess } = useScannerStore.getState()
      // Another page may have registered since.
      if (onScanSuccess && onScanSuccess === registered.current) clearOnScanSuccess()
    },
    [],
  )

  /** The camera reports a code for as long as it sees it, also while its answer is being read. */
  const isAnswered = (code: string) => {
    const { seenAt } = answered.current
    if (code !== answered.current.code || Date.now() - seenAt > OUT_OF_SIGHT) return false
    answered.current.seenAt = Date.now()
    return true
  }

  return async (text: string) => {
    const code = text.trim()
    if (!code || isAnswered(code) || isSearching.current || !navigation.isFocused()) return
    const { onScanSuccess, clearOnScanSuccess } = useScannerStore.getState()
    if (onScanSuccess) {
      navigation.goBack()
      registered.current = null
      clearOnScanSuccess()
      onScanSuccess(code)
      return
    }
    answered.current = { code, seenAt: Date.now() }
    isSearching.current = true
    await search(code)
    isSearching.current = false
  }
}
