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
/** As typed. */
export type Company = Record<CompanyField, string>

const mapFields = (textOf: (field: CompanyField) => string) =>
  Object.fromEntries(COMPANY_FIELDS.map((field) => [field, textOf(field)])) as Company

export const companyOf = (empresa?: Empresa): Company => mapFields((field) => empresa?.[field] ?? '')

interface Business {
  company: Company
  /** Without it the pictures stay as they are. */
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
     * Columns that are not named stay as they are, or empty. Two phones that set up the business make the same records:
     * with a store for each, neither would know what the other has sold.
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
      // Never "off": a shop that becomes a workshop gets its menu by its kind.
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
