import * as v from 'valibot'

const text = v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), '')
const nowhere = { screen: '', corteId: '' }
const keys = v.object({ screen: text, corteId: text })
const linked = v.fallback(v.object({ ...keys.entries, data: v.fallback(keys, nowhere) }), {
  ...nowhere,
  data: nowhere,
})

/** Where a notice leads: by its own keys, else by those of its `data`. A push may bring anything. */
export function linkOf(notice: unknown): { screen?: string; corteId?: string } {
  const { screen, corteId, data } = v.parse(linked, notice)
  return { screen: screen || data.screen || undefined, corteId: corteId || data.corteId || undefined }
}
