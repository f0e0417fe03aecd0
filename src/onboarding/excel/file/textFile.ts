import { groupBy } from '../../../lib/groupBy'

/** The characters of Windows-1252 from 0x80 to 0x9F, where it differs from Unicode. */
const WINDOWS_1252 = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ'

/** Phones decode nothing but UTF-8: other encodings are read character by character. */
const decode = (length: number, codeAt: (index: number) => number) =>
  Array.from({ length }, (_, index) => String.fromCharCode(codeAt(index))).join('')

/** The text of a CSV file. Excel saves it as Windows-1252 or, with tabs, as UTF-16; most other programs as UTF-8. */
export function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes
  const low = first === 0xff && second === 0xfe ? 0 : first === 0xfe && second === 0xff ? 1 : undefined
  if (low !== undefined) {
    return decode((bytes.length >> 1) - 1, (index) => {
      const at = 2 * (index + 1)
      return bytes[at + low]! | (bytes[at + 1 - low]! << 8)
    })
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return decode(bytes.length, (index) => {
      const byte = bytes[index]!
      return byte >= 0x80 && byte <= 0x9f ? WINDOWS_1252.charCodeAt(byte - 0x80) : byte
    })
  }
}

/** So many characters of a file are enough to find its separator. */
const SAMPLE = 20_000

/** The likeliest separators first. Commas come last, as they also stand in names and amounts. */
const SEPARATORS = ['\t', '|', ';', ',']

/**
 * The separator of a CSV file: the character that most lines have equally often. A list of names has none, even
 * if one or the other holds a comma.
 */
export function findSeparator(text: string): string {
  const lines = text
    .slice(0, SAMPLE)
    .replace(/(^|[,;\t|])"(?:[^"]|"")*"/gm, '$1')
    .split(/[\r\n]+/)
    .filter((line) => line.trim())
  const found = SEPARATORS.map((separator) => {
    const counts = lines.map((line) => line.split(separator).length - 1).filter((count) => count > 0)
    const alike = [...groupBy(counts, (count) => count).values()].map((group) => group.length)
    return { separator, lines: counts.length, alike: Math.max(0, ...alike) }
  })
  const best = found.reduce((most, other) => (other.alike > most.alike ? other : most))
  return best.lines * 2 >= lines.length ? best.separator : '\0'
}
