import { and, eq, inArray } from 'drizzle-orm'
import { type Tx, write } from '../../database'
import { ownedBy } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { CONCEPTOS, categorias } from '../../database/tables'
import { Problem } from '../../lib/problems'
import { normalizeString } from '../../lib/text'
import { openBusiness } from '../../session/business/workplace'
import { unusedId } from '../idsInUse'
import { type ClassName, classId, classLinks, classTables } from './classes'
import { queryCategoriesOf } from './classQueries'

export interface ClassDetails {
  nombre: string
  /** Of a subcategory or brand: the categories that were ticked (true) or unticked in the form, and no others. */
  ticks: Record<string, boolean>
}

/** Gives the new row's id. */
export async function createClass(name: ClassName, { nombre, ticks }: ClassDetails): Promise<string> {
  requireName(name, nombre)
  const ownerId = openBusiness()
  return write('createClass', async (tx) => {
    const id = await unusedId(tx, classTables[name], classId(ownerId, name, nombre))
    await tx.insertOnce(classTables[name], { ...newRecord(ownerId), id, nombre: nombre.trim() })
    await saveTicks(tx, name, id, ticks)
    return id
  })
}

export async function updateClass(name: ClassName, id: string, changes: Partial<ClassDetails>) {
  const { nombre, ticks } = changes
  if (nombre !== undefined) requireName(name, nombre)
  const table = classTables[name]
  await write('updateClass', async (tx) => {
    const inBusiness = and(eq(table.id, id), ownedBy(table, openBusiness()))
    const [row] = await tx.select({ nombre: table.nombre }).from(table).where(inBusiness)
    if (!row) throw new Problem('Es posible que se haya eliminado en otro dispositivo.')
    if (nombre !== undefined) {
      await tx.update(table).set({ nombre: nombre.trim() }).where(inBusiness)
    }
    if (ticks) await saveTicks(tx, name, id, ticks)
  })
}

/** Products, services and links keep its id: it may come back from another device, and readers bear its absence. */
export const deleteClass = (name: ClassName, id: string) =>
  write('deleteClass', (tx) => tx.delete(classTables[name]).where(eq(classTables[name].id, id)))

function requireName(name: ClassName, nombre: string) {
  if (!nombre.trim()) throw new Problem('El nombre no puede estar vacío.')
  if (name === 'categorias' && normalizeString(nombre) === CONCEPTOS.toLowerCase()) {
    throw new Problem(`No se puede crear una categoría con el nombre "${CONCEPTOS}".`)
  }
}

async function saveTicks(tx: Tx, name: ClassName, id: string, ticks: ClassDetails['ticks']) {
  if (name === 'categorias') return
  const { table, itemId, key } = classLinks[name]
  const idsThat = (value: boolean) => Object.keys(ticks).filter((categoriaId) => ticks[categoriaId] === value)

  const gone = idsThat(false)
  if (gone.length) await tx.delete(table).where(and(eq(itemId, id), inArray(table.categoriaId, gone)))

  const ownerId = openBusiness()
  const linked = new Set((await queryCategoriesOf(name, id, tx)).map(({ categoriaId }) => categoriaId))
  // A category that was deleted meanwhile is left out, and the rest is saved.
  const existing = await tx
    .select({ id: categorias.id })
    .from(categorias)
    .where(and(inArray(categorias.id, idsThat(true)), ownedBy(categorias, ownerId)))
  const links = existing
    .filter((categoria) => !linked.has(categoria.id))
    .map((categoria) => ({ ...newRecord(ownerId), categoriaId: categoria.id, [key]: id }))
  if (links.length) await tx.upsert(table, links as never[])
}
