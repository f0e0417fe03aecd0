import * as v from 'valibot'

const text = v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), '')
const nowhere = { screen: '', corteId: '' }
const keys = v.object({ screen: text, corteId: text })
const linked = v.fallback(v.object({ ...keys.entries, data: v.fallback(keys, nowhere) }), {
  ...nowhere,
  data: nowhere,
})

/** The page that a notice opens: from its own keys, else from those of its `data`. Push messages may hold anything. */
export function linkOf(notice: unknown): { screen?: string; corteId?: string } {
  const { screen, corteId, data } = v.parse(linked, notice)
  return { screen: screen || data.screen || undefined, corteId: corteId || data.corteId || undefined }
}
