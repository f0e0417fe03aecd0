// The dots of an unlock pattern are numbered 1 to 9, row by row.

export interface Point {
  x: number
  y: number
}

/** The dots of a stored pattern, "1-4-7". Anything else in the text is left out. */
export const readPattern = (text: string): number[] =>
  text
    .split('-')
    .map(Number)
    .filter((node) => Number.isInteger(node) && node >= 1 && node <= 9)

const cell = (node: number) => ({ column: (node - 1) % 3, row: Math.floor((node - 1) / 3) })

/** The middle of a dot, in a grid with sides of this length. */
export function placeOf(node: number, size: number): Point {
  const { column, row } = cell(node)
  return { x: size * (0.14 + column * 0.36), y: size * (0.14 + row * 0.36) }
}

/**
 * How near a finger has to come to the middle of a dot, as a part of the grid's side: a little over half the way to the
 * next dot.
 */
const REACH = 0.52 * 0.36

export function nodeAt({ x, y }: Point, size: number): number | undefined {
  for (let node = 1; node <= 9; node++) {
    const place = placeOf(node, size)
    if (Math.hypot(x - place.x, y - place.y) <= REACH * size) return node
  }
}

/** The dot that a straight stroke between two others runs over, as phones count it. */
function between(from: number, to: number): number | undefined {
  const [a, b] = [cell(from), cell(to)]
  const isHalfway = (a.column + b.column) % 2 === 0 && (a.row + b.row) % 2 === 0
  return isHalfway ? (from + to) / 2 : undefined
}

/** The pattern after a finger has reached a dot. Each dot counts once: the same array where nothing changes. */
export function extendPattern(nodes: readonly number[], node: number | undefined): readonly number[] {
  if (!node || nodes.includes(node)) return nodes
  const last = nodes.at(-1)
  const middle = last && between(last, node)
  return middle && !nodes.includes(middle) ? [...nodes, middle, node] : [...nodes, node]
}
