import * as v from 'valibot'

const text = v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), '')
const nowhere = { screen: '', corteId: '', ordenId: '' }
const keys = v.object({ screen: text, corteId: text, ordenId: text })
const linked = v.fallback(v.object({ ...keys.entries, data: v.fallback(keys, nowhere) }), {
  ...nowhere,
  data: nowhere,
})

/** The page that a notice opens: from its own keys, else from those of its `data`. Push messages may hold anything. */
export function linkOf(notice: unknown): { screen?: string; corteId?: string; ordenId?: string } {
  const { data, ...own } = v.parse(linked, notice)
  return {
    screen: own.screen || data.screen || undefined,
    corteId: own.corteId || data.corteId || undefined,
    ordenId: own.ordenId || data.ordenId || undefined,
  }
}
