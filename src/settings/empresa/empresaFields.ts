import type { ConfiguracionGlobal, Empresa, Tienda } from '../../database/tables'

/** What the welcome wizard asks about the company. */
export const COMPANY_FIELDS = [
  'nombre',
  'tipoNegocio',
  'slogan',
  'telefono',
  'email',
  'sitioWeb',
  'direccion',
  'ciudad',
  'estado',
  'codigoPostal',
  'pais',
] as const

/** What its form asks. */
const FIELDS = [...COMPANY_FIELDS, 'rfc', 'regimenFiscal', 'logoUrl'] as const
type Field = (typeof FIELDS)[number]
export type EmpresaFields = Record<Field, string>

/** The records that know something about the company; a young business lacks some of them. */
export interface CompanyRecords {
  empresa?: Empresa
  configuracion?: ConfiguracionGlobal
  /** The oldest store: a shop begins with one that has its name. */
  tienda?: Tienda
}

/** Where the same is kept a second time, for older versions and for tickets. */
const IN_SETTINGS = {
  nombre: 'nombreNegocio',
  tipoNegocio: 'tipoNegocio',
  telefono: 'telefonoNegocio',
  email: 'emailNegocio',
  direccion: 'direccionNegocio',
  rfc: 'rucNegocio',
  logoUrl: 'logoUrl',
} as const satisfies Partial<Record<Field, keyof ConfiguracionGlobal>>

const IN_STORE = {
  nombre: 'nombre',
  telefono: 'telefono',
  direccion: 'direccion',
  logoUrl: 'foto_uri',
} as const satisfies Partial<Record<Field, keyof Tienda>>

/** The address of a company as its first store has it, in one line. */
export const addressOf = (company: Partial<Record<Field, string | null>> | undefined): string =>
  [company?.direccion, company?.ciudad, company?.estado, company?.codigoPostal, company?.pais]
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(', ')

/** What the company says of itself, in its own record or in the settings. */
const ownFields = ({ empresa, configuracion }: CompanyRecords): EmpresaFields =>
  Object.fromEntries(
    FIELDS.map((field) => [
      field,
      empresa?.[field] ||
        (field in IN_SETTINGS && configuracion?.[IN_SETTINGS[field as keyof typeof IN_SETTINGS]]) ||
        '',
    ]),
  ) as EmpresaFields

/** What the form shows: what the company doesn't say comes from its first store. */
export function readFields(records: CompanyRecords): EmpresaFields {
  const own = ownFields(records)
  const { tienda } = records
  // All parts of the company's address stand there: they are no street.
  const street = tienda?.direccion === addressOf(own) ? '' : tienda?.direccion
  return {
    ...own,
    nombre: own.nombre || tienda?.nombre || '',
    telefono: own.telefono || tienda?.telefono || '',
    direccion: own.direccion || street || '',
    logoUrl: own.logoUrl || tienda?.foto_uri || '',
  }
}

type Columns = Record<string, string>

/** What a save writes into each of the three records. Columns that are not named stay as they are. */
export function companyColumns(records: CompanyRecords, changes: Partial<EmpresaFields>) {
  const before = { ...ownFields(records), nombre: readFields(records).nombre }
  const after: EmpresaFields = { ...before, ...changes }
  const inStore = (fields: EmpresaFields) => ({ ...fields, direccion: addressOf(fields) })
  const [storeBefore, storeAfter] = [inStore(before), inStore(after)]
  const own: Columns = {}
  const settings: Columns = {}
  const store: Columns = {}
  for (const field of FIELDS) {
    const value = after[field].trim()
    // A kind of business and a logo are replaced, never taken away.
    if (!value && (field === 'tipoNegocio' || field === 'logoUrl')) continue
    if (value !== (records.empresa?.[field] ?? '')) own[field] = value
    const copy = IN_SETTINGS[field as keyof typeof IN_SETTINGS]
    if (copy && value !== (records.configuracion?.[copy] ?? '')) settings[copy] = value
    const column = IN_STORE[field as keyof typeof IN_STORE]
    if (!column) continue
    // A store that has gone its own way keeps its name, number, address and picture.
    const now = storeAfter[field].trim()
    const isCompanys = (records.tienda?.[column] ?? '') === storeBefore[field]
    if (isCompanys && now && now !== storeBefore[field] && (value || field === 'direccion'))
      store[column] = now
  }
  return { own, settings, store }
}
