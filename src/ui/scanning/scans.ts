/** What a scanner that is held in the hand types is told from what people type only by its speed. */

/** So many ms a character takes at most, on average. The fastest hand needs twice as long. */
const FAST = 50
/** After so many ms something else begins. One character may come late: the machine was busy. */
const PAUSE = 200
/** So long are the shortest barcodes of goods. */
const SHORTEST = 8

let latestKey = 0

/** Resolves once nothing is being typed: a scan that goes into a quantity is no quantity yet, and nothing may rely on it. */
export async function untilTyped() {
  while (Date.now() - latestKey < PAUSE) await new Promise((resolve) => setTimeout(resolve, 20))
}

/** Gathers what is typed without a pause. */
export class TypedRun {
  private text = ''
  private begun = 0
  private latest = 0

  /** What is typed now belongs to what was typed before. */
  goesOn = (at: number) => this.text !== '' && at - this.latest <= PAUSE

  add(character: string, at: number) {
    if (!this.goesOn(at)) {
      this.text = ''
      this.begun = at
    }
    this.text += character
    this.latest = at
    latestKey = Date.now()
  }

  /** Ends with the Enter key. Gives the code if a scanner typed it. `isAny`: it may have letters, and be short. */
  end(at: number, isAny: boolean): string | undefined {
    const { text, begun, latest } = this
    const isFast = this.goesOn(at) && latest - begun <= FAST * (text.length - 1)
    this.text = ''
    // A key that is held down is fast, too.
    const isCode = new Set(text).size > 1 && (isAny ? text.length > 2 : isLongCode(text))
    return isFast && isCode ? text : undefined
  }
}

/** Nobody searches a name with it, or sells so many. */
export const isLongCode = (text: string) => /^\d+$/.test(text) && text.length >= SHORTEST

type Receiver = (code: string) => void

const receivers: Receiver[] = []

/** From now on scans go to it, until the given function is called. */
export function receiveScans(receiver: Receiver) {
  receivers.push(receiver)
  return () => {
    receivers.splice(receivers.indexOf(receiver), 1)
  }
}
export const scanReceiver = () => receivers.at(-1)
