import { useMemo } from 'react'
import { db, type LiveQuery, useLive, write } from '../../database'
import { alive } from '../../database/query/conditions'
import { proveedores } from '../../database/tables'
import type { ClassName } from '../../inventory/clasificacion/classes'
import { type ClassRow, queryClasses, queryClassesUnder } from '../../inventory/clasificacion/classQueries'
import { createClass } from '../../inventory/clasificacion/classService'
import { byName } from '../../lib/text'
import { requirePermission } from '../../session/business/permissions'
import { openBusiness, useWorkplace } from '../../session/business/workplace'

/** What items are sorted by. */
export type Classification = ClassName | 'proveedores'

/**
 * What can be chosen, by name; missing until it is read. The subcategory and the brand that an item has are always
 * there: an item from a file may have a brand and no category.
 */
export function useClassification(
  categoriaId: string | null,
  chosen: { tipo: string | null; marca: string | null },
): Record<Classification, ClassRow[] | undefined> {
  return {
    categorias: useSorted(queryClasses('categorias', useWorkplace()?.ownerId ?? '')),
    tipos: useSorted(queryClassesUnder('tipos', categoriaId ?? '', chosen.tipo)),
    marcas: useSorted(queryClassesUnder('marcas', categoriaId ?? '', chosen.marca)),
    proveedores: useSorted(db.select().from(proveedores).where(alive(proveedores))),
  }
}

function useSorted(query: LiveQuery<ClassRow[]>) {
  const { data } = useLive(query, { keep: true })
  return useMemo(() => data && [...data].sort(byName), [data])
}

/** Makes one more, under the chosen category where it belongs to one. Gives its id. */
export async function addClassification(
  kind: Classification,
  nombre: string,
  categoriaId: string | null,
): Promise<string> {
  if (kind !== 'proveedores')
    return createClass(kind, { nombre, ticks: categoriaId ? { [categoriaId]: true } : {} })
  await requirePermission('proveedores_crear')
  const [row] = await write('addProveedor', (tx) =>
    tx.insert(proveedores).values({ nombre: nombre.trim(), userId: openBusiness() }).returning(),
  )
  return row!.id
}
