import type { productos } from '../database/tables'

type Columns = Pick<
  typeof productos.$inferInsert,
  'categoriaId' | 'tipoArticuloId' | 'marcaId' | 'proveedorId'
>

/**
 * What variants have because their product has it. Each new variant gets these columns, and all follow when somebody
 * edits their product. A new column that variants share belongs here.
 */
export const sharedColumns = <Product extends Columns>({
  categoriaId,
  tipoArticuloId,
  marcaId,
  proveedorId,
}: Product): Pick<Product, keyof Columns> => ({ categoriaId, tipoArticuloId, marcaId, proveedorId })
