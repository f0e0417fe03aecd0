import { and, eq, inArray, ne } from 'drizzle-orm'
import { useMemo } from 'react'
import { db, type LiveQuery, useLive, write } from '../../database'
import { alive } from '../../database/conditions'
import {
  CONCEPTOS,
  categorias,
  categoriasMarcas,
  categoriasTiposArticulo,
  marcas,
  proveedores,
  tiposArticulo,
} from '../../database/tables'
import { byName } from '../../lib/text'
import { requirePermission } from '../../session/business/permissions'
import { openBusiness } from '../../session/business/workplace'

/** What items are sorted by. Subcategories and brands belong to categories. */
export type Classification = 'categoria' | 'tipoArticulo' | 'marca' | 'proveedor'

interface Named {
  id: string
  nombre: string
}

/** What can be chosen, by name; missing until it is read. */
export function useClassification(categoriaId: string | null): Record<Classification, Named[] | undefined> {
  const inCategory = <Link extends typeof categoriasTiposArticulo | typeof categoriasMarcas>(link: Link) =>
    and(eq(link.categoriaId, categoriaId ?? ''), alive(link))
  return {
    categoria: useSorted(
      db
        .select()
        .from(categorias)
        .where(and(ne(categorias.nombre, CONCEPTOS), alive(categorias))),
    ),
    tipoArticulo: useSorted(
      db
        .select()
        .from(tiposArticulo)
        .where(
          and(
            alive(tiposArticulo),
            inArray(
              tiposArticulo.id,
              db
                .select({ id: categoriasTiposArticulo.tipoArticuloId })
                .from(categoriasTiposArticulo)
                .where(inCategory(categoriasTiposArticulo)),
            ),
          ),
        ),
    ),
    marca: useSorted(
      db
        .select()
        .from(marcas)
        .where(
          and(
            alive(marcas),
            inArray(
              marcas.id,
              db
                .select({ id: categoriasMarcas.marcaId })
                .from(categoriasMarcas)
                .where(inCategory(categoriasMarcas)),
            ),
          ),
        ),
    ),
    proveedor: useSorted(db.select().from(proveedores).where(alive(proveedores))),
  }
}

function useSorted(query: LiveQuery<Named[]>) {
  const { data } = useLive(query, { keep: true })
  return useMemo(() => data && [...data].sort(byName), [data])
}

/** Makes one more, in the chosen category where it belongs to one. Gives its id. */
export async function addClassification(
  kind: Classification,
  name: string,
  categoriaId: string | null,
): Promise<string> {
  if (kind === 'proveedor') await requirePermission('proveedores_crear')
  const common = { userId: openBusiness() }
  const table = { categoria: categorias, tipoArticulo: tiposArticulo, marca: marcas, proveedor: proveedores }[
    kind
  ]
  return write('addClassification', async (tx) => {
    const [row] = await tx
      .insert(table)
      .values({ ...common, nombre: name.trim() })
      .returning()
    const { id } = row!
    const link = { ...common, categoriaId: categoriaId! }
    if (kind === 'tipoArticulo')
      await tx.insert(categoriasTiposArticulo).values({ ...link, tipoArticuloId: id })
    if (kind === 'marca') await tx.insert(categoriasMarcas).values({ ...link, marcaId: id })
    return id
  })
}
