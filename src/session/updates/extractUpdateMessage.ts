type Fields = Record<string, unknown>

/** Where publishing tools leave their release notes, the most deliberate ones first. */
const PLACES = [
  'metadata.message',
  'metadata.updateMessage',
  'metadata.msg',
  'metadata.changelog',
  'metadata.description',
  'metadata.notes',
  'metadata.gitCommitMessage',
  'metadata.commitMessage',
  'extra.eas.message',
  'extra.eas.updateMessage',
  'extra.expoClient.extra.message',
  'extra.expoClient.extra.eas.message',
  'extra.expoConfig.extra.eas.message',
  'extra.message',
  'message',
  'updateMessage',
  'description',
  'gitCommitMessage',
  'commitMessage',
]
const NAMES = ['message', 'updatemessage', 'changelog']
const DEEPEST = 4

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null

const words = (value: unknown) => (typeof value === 'string' && value.trim()) || null

/** Servers send some parts as JSON in a text. A text that isn't JSON stays what it is. */
function open(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return /^\s*[{[]/.test(value) ? undefined : value
  }
}

function search(fields: Fields, depth = 0): string | null {
  for (const [key, value] of Object.entries(fields)) {
    const text = NAMES.includes(key.toLowerCase()) ? words(value) : null
    if (text && !/^https?:\/\//.test(text)) return text
    const found = isObject(value) && depth < DEEPEST ? search(value, depth + 1) : null
    if (found) return found
  }
  return null
}

/** What is new in an update, as far as its publisher wrote it down. */
export function extractUpdateMessage(published: unknown): string | null {
  const manifest = open(published)
  if (!isObject(manifest)) return words(manifest)
  const metadata = open(manifest.metadata)
  if (words(metadata)) return words(metadata)
  const opened = { ...manifest, metadata, extra: open(manifest.extra) }
  for (const place of PLACES) {
    const value = place
      .split('.')
      .reduce<unknown>((part, key) => (isObject(part) ? part[key] : undefined), opened)
    if (words(value)) return words(value)
  }
  return search(manifest)
}
