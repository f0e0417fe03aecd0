import { type Tx, write } from '../../database'
import { ownedBy, sameEverywhere } from '../../database/query/conditions'
import { queryConfiguracion, queryEmpresa } from '../../database/records/businessRecords'
import { newRecord } from '../../database/records/newRecord'
import {
  categoriasTiposArticulo,
  configuracionGlobal,
  type Empresa,
  empresas,
  isTallerBusinessType,
  tiendas,
} from '../../database/tables'
import { deriveId } from '../../lib/ids'
import { normalizeString } from '../../lib/text'
import { requireOwner } from '../../session/business/permissions'
import { addressOf, COMPANY_FIELDS } from '../../settings/empresa/empresaFields'
import { findOrCreate } from '../findOrCreate'
import { suggestedSubcategoriesMap } from './categorySuggestions'

export type CompanyField = (typeof COMPANY_FIELDS)[number]
/** The answers about the company, as they are typed. */
export type Company = Record<CompanyField, string>

const mapFields = (textOf: (field: CompanyField) => string) =>
  Object.fromEntries(COMPANY_FIELDS.map((field) => [field, textOf(field)])) as Company

export const companyOf = (empresa?: Empresa): Company => mapFields((field) => empresa?.[field] ?? '')

interface Business {
  company: Company
  /** The address of a new logo. Without one the pictures stay as they are. */
  logoUrl?: string
  categories: readonly string[]
  subcategories: readonly string[]
}

/** Sets up the owner's business with its first store, or brings it up to date: all of it, or nothing. */
export async function saveBusiness({ company, logoUrl, categories, subcategories }: Business) {
  const userId = await requireOwner()
  const typed = mapFields((field) => company[field].trim())
  const { nombre, tipoNegocio, telefono } = typed
  await write('saveBusiness', async (tx) => {
    const [empresa] = await queryEmpresa(tx, userId)
    const [tienda] = await tx
      .select()
      .from(tiendas)
      .where(ownedBy(tiendas, userId))
      .orderBy(sameEverywhere(tiendas))
    const [settings] = await queryConfiguracion(tx, userId)
    /**
     * Writes one record. Columns that `values` doesn't name stay as they are. Two phones that set up the business each for
     * itself make the same records: with a store of its own on each, neither would know what the other has sold.
     */
    async function save<T extends typeof empresas | typeof tiendas | typeof configuracionGlobal>(
      table: T,
      name: string,
      row: T['$inferSelect'] | undefined,
      values: Partial<T['$inferSelect']>,
    ) {
      const saved: unknown = { ...newRecord(userId), id: deriveId(userId, name), ...row, ...values }
      if (row) await tx.upsert(table, [saved as T['$inferSelect']])
      else await tx.insertOnce(table, saved as T['$inferInsert'])
    }

    await save(empresas, 'empresa', empresa, { ...typed, ...(logoUrl && { logoUrl }) })
    await save(tiendas, 'tienda', tienda, {
      store__id: tienda?.store__id ?? `store_${Date.now()}`,
      nombre,
      direccion: addressOf(typed),
      telefono,
      ...(logoUrl && { foto_uri: logoUrl }),
    })
    await save(configuracionGlobal, 'configuracion', settings, {
      tipoNegocio,
      nombreNegocio: nombre,
      // Left open for all other shops, not switched off: one that becomes a workshop later then gets its menu.
      ...(isTallerBusinessType(tipoNegocio) && {
        tallerModuloActivo: settings?.tallerModuloActivo ?? true,
      }),
      ...(!settings && { tallerPedirDesbloqueo: true, tallerDiasGarantiaDefecto: 30 }),
    })
    await saveCategories(tx, userId, categories, subcategories)
  })
}

async function saveCategories(
  tx: Tx,
  userId: string,
  categories: readonly string[],
  subcategories: readonly string[],
) {
  const categoriaIds = await findOrCreate(tx, 'categorias', userId, categories)
  const tipoArticuloIds = await findOrCreate(tx, 'tipos', userId, subcategories)
  const existing = await tx
    .select()
    .from(categoriasTiposArticulo)
    .where(ownedBy(categoriasTiposArticulo, userId))
  const linked = new Set(existing.map((link) => `${link.categoriaId} ${link.tipoArticuloId}`))
  const links = [...suggestedSubcategoriesMap(categories)].flatMap(([category, suggested]) =>
    suggested
      .filter((name) => subcategories.includes(name))
      .map((name) => ({
        ...newRecord(userId),
        categoriaId: categoriaIds.get(normalizeString(category))!,
        tipoArticuloId: tipoArticuloIds.get(normalizeString(name))!,
      })),
  )
  await tx.upsert(
    categoriasTiposArticulo,
    links.filter((link) => !linked.has(`${link.categoriaId} ${link.tipoArticuloId}`)),
  )
}
