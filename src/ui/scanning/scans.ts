// A hand-held scanner is a keyboard for the device: it types the digits of a code and presses Enter. Only the speed
// tells its typing from that of people.

/** The longest average time between two characters of a scan, in ms. The fastest people need twice as long. */
const FAST = 50
/**
 * After a pause of this length, in ms, a new run of typing begins. It is longer than `FAST` because a busy device may
 * delay a character.
 */
const PAUSE = 200
/** The number of digits in the shortest barcodes of goods. */
const SHORTEST = 8

let latestKey = 0

/**
 * Resolves once nobody has typed for a moment. A button waits for this before it uses a quantity: the field may just be
 * receiving a scan, which is taken out of it when the code is complete.
 */
export async function untilTyped() {
  while (Date.now() - latestKey < PAUSE) await new Promise((resolve) => setTimeout(resolve, 20))
}

/** Collects the characters that are typed without a pause, and recognises scans among them. */
export class TypedRun {
  private text = ''
  private begun = 0
  private latest = 0

  /** Whether a character typed at this time belongs to the same run as the last one. */
  continues = (at: number) => this.text !== '' && at - this.latest <= PAUSE

  add(character: string, at: number) {
    if (!this.continues(at)) {
      this.text = ''
      this.begun = at
    }
    this.text += character
    this.latest = at
    latestKey = Date.now()
  }

  /**
   * To be called for the Enter key. Gives the typed text if it was a scan. With `isAny` short codes and codes with
   * letters count, too.
   */
  end(at: number, isAny: boolean): string | undefined {
    const { text, begun, latest } = this
    const isFast = this.continues(at) && latest - begun <= FAST * (text.length - 1)
    this.text = ''
    // A key that is held down is fast, too.
    const isCode = new Set(text).size > 1 && (isAny ? text.length > 2 : isLongCode(text))
    return isFast && isCode ? text : undefined
  }
}

/** Whether a text is a barcode for certain: a number too long for a quantity, and for the search of a name. */
export const isLongCode = (text: string) => /^\d+$/.test(text) && text.length >= SHORTEST

type Receiver = (code: string) => void

const receivers: Receiver[] = []

/** Sends all scans to this receiver, until the returned function is called. */
export function receiveScans(receiver: Receiver) {
  receivers.push(receiver)
  return () => {
    receivers.splice(receivers.indexOf(receiver), 1)
  }
}
/** The receiver that was added last, if any. */
export const scanReceiver = () => receivers.at(-1)
