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

/** The fields of the form "Datos de la Empresa": those of the wizard and three more. */
const FIELDS = [...COMPANY_FIELDS, 'rfc', 'regimenFiscal', 'logoUrl'] as const
type Field = (typeof FIELDS)[number]
export type EmpresaFields = Record<Field, string>

/** The records in which data of the company are stored. A new business lacks some of them. */
export interface CompanyRecords {
  empresa?: Empresa
  configuracion?: ConfiguracionGlobal
  /** The oldest store: the welcome wizard makes it with the name of the company. */
  tienda?: Tienda
}

/** The columns of `configuracion_global` that hold a copy of a field, for older versions and for tickets. */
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

/** The address in one line, as it is stored in the first store. */
export const addressOf = (company: Partial<Record<Field, string | null>> | undefined): string =>
  [company?.direccion, company?.ciudad, company?.estado, company?.codigoPostal, company?.pais]
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(', ')

/** The fields as stored in `empresas`, or where they are empty there in `configuracion_global`. */
const ownFields = ({ empresa, configuracion }: CompanyRecords): EmpresaFields =>
  Object.fromEntries(
    FIELDS.map((field) => [
      field,
      empresa?.[field] ||
        (field in IN_SETTINGS && configuracion?.[IN_SETTINGS[field as keyof typeof IN_SETTINGS]]) ||
        '',
    ]),
  ) as EmpresaFields

/** The fields that the form shows. What is empty in the company's records comes from its first store. */
export function readFields(records: CompanyRecords): EmpresaFields {
  const own = ownFields(records)
  const { tienda } = records
  // The store holds the whole address in one line, which must not become the street.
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

/** The columns that a save writes into each of the three records. */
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
    // An emptied kind of business or logo keeps its old value.
    if (!value && (field === 'tipoNegocio' || field === 'logoUrl')) continue
    if (value !== (records.empresa?.[field] ?? '')) own[field] = value
    const copy = IN_SETTINGS[field as keyof typeof IN_SETTINGS]
    if (copy && value !== (records.configuracion?.[copy] ?? '')) settings[copy] = value
    const column = IN_STORE[field as keyof typeof IN_STORE]
    if (!column) continue
    // The store follows only where it still has the company's old value, not where it was given one of its own.
    const now = storeAfter[field].trim()
    const isCompanys = (records.tienda?.[column] ?? '') === storeBefore[field]
    if (isCompanys && now && now !== storeBefore[field] && (value || field === 'direccion'))
      store[column] = now
  }
  return { own, settings, store }
}
