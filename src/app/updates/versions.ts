/** 1 when `a` is newer, -1 when it is older, 0 when they are the same; "2" and "2.0" are. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [a, b].map((version) => version.split('.').map((part) => Number(part) || 0)) as [
    number[],
    number[],
  ]
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const difference = (left[i] ?? 0) - (right[i] ?? 0)
    if (difference !== 0) return Math.sign(difference)
  }
  return 0
}

export const isVersionGreater = (a: string, b: string) => compareVersions(a, b) > 0

/** Published addresses lead to programs that people install: only what can't be swapped on the way counts. */
export const secureAddress = (published: unknown): string =>
  typeof published === 'string' && /^https:\/\/[^\s/]/i.test(published) ? published : ''
