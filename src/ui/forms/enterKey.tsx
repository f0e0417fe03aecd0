import { createContext, type ReactNode, type RefObject, useContext, useEffect, useState } from 'react'
import { Keyboard, Platform, type View } from 'react-native'

/** What the Enter key can lead to: a text field, or the main button. */
interface Stop {
  /** Where it stands on the page. */
  place: RefObject<View | null>
  target: RefObject<{ focus: () => void } | null>
}

const StopsContext = createContext<Set<Stop> | undefined>(undefined)

/** Around a form: Enter leads from each of its text fields to the next one, and from the last one to the main button. */
export function EnterLeadsOn({ children }: { children: ReactNode }) {
  const [stops] = useState(() => new Set<Stop>())
  return <StopsContext value={stops}>{children}</StopsContext>
}

/**
 * Makes a field or button one of the stops of its form, as long as it `isOpen` to typing or pressing. Gives the function that
 * goes on to the next stop, or nothing outside of forms.
 */
export function useEnterStop(place: Stop['place'], target: Stop['target'], isOpen: boolean) {
  const stops = useContext(StopsContext)
  useEffect(() => {
    if (!stops || !isOpen) return
    const stop = { place, target }
    stops.add(stop)
    return () => {
      stops.delete(stop)
    }
  }, [stops, place, target, isOpen])
  if (!stops) return undefined
  return () => {
    if (Platform.OS === 'web') waitForRelease()
    const [next] = [...stops]
      .filter((stop) => isBefore(place, stop.place))
      .sort((a, b) => (isBefore(a.place, b.place) ? -1 : 1))
    if (next) next.target.current?.focus()
    // On a phone the main button appears from under the keyboard.
    else if (Platform.OS !== 'web') Keyboard.dismiss()
  }
}

/** Ignores the pressed key until it is released. Enter, held down, would run through the whole form and press its button. */
function waitForRelease() {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  const ignore = (event: KeyboardEvent) => {
    if (!event.repeat) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  window.addEventListener('keydown', ignore, options)
  window.addEventListener('keyup', () => listening.abort(), options)
}

/** `Node.DOCUMENT_POSITION_FOLLOWING`, which phones know by its number only. */
const FOLLOWING = 4

/** Views have this function of the browser's elements on phones, too. */
const isBefore = (a: Stop['place'], b: Stop['place']) =>
  ((a.current as Node | null)?.compareDocumentPosition(b.current as unknown as Node) ?? 0) & FOLLOWING
