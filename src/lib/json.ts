const parse = (text: string | null | undefined): unknown => {
  try {
    return JSON.parse(text || 'null')
  } catch {
    return null
  }
}

/** The list that a JSON text holds; nothing when the text is empty, broken or holds something else. */
export const parseList = <T>(text: string | null | undefined): T[] | undefined => {
  const value = parse(text)
  return Array.isArray(value) ? value : undefined
}

/** The object that a JSON text holds; an empty one when the text is empty, broken or holds something else. */
export const parseObject = (text: string | null | undefined): Record<string, unknown> => {
  const value = parse(text)
  return typeof value === 'object' && value && !Array.isArray(value) ? (value as Record<string, unknown>) : {}
}
