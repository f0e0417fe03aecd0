import { asc, inArray } from 'drizzle-orm'
import { db, useLive } from '../database'
import { productos } from '../database/tables'
import type { SaleCartItem } from './saleCart'

/** Names of the variants that were chosen for the parts of a kit: "Rojo, Grande". */
export function useChosenVariants({ selectedVariants = {} }: SaleCartItem): string {
  const ids = Object.values(selectedVariants)
  const { data = [] } = useLive(ids.length ? queryNames(ids) : undefined)
  return data.map(({ nombre }) => nombre).join(', ')
}

const queryNames = (ids: string[]) =>
  db
    .select({ nombre: productos.nombre })
    .from(productos)
    .where(inArray(productos.id, ids))
    .orderBy(asc(productos.nombre))
