import { writeCsv } from '../../device/files'
import { shareOpen } from '../../device/share'
import type { ClienteDetails } from './clientesService'

type Exported = { [Name in keyof ClienteDetails]: string | null }

/** Offers a table of customers to other apps. */
export async function exportClientes(clientes: readonly Exported[]): Promise<void> {
  const url = await writeCsv('clientes_quimbo.csv', clientesCsv(clientes))
  await shareOpen({ url, type: 'text/csv', filename: 'clientes_quimbo.csv', title: 'Exportar Clientes' })
}

/** The mark at the beginning tells Excel that the letters are UTF-8. */
export const clientesCsv = (clientes: readonly Exported[]): string =>
  [
    '\ufeffNombre,Teléfono,Email,Comentarios,Dirección',
    ...clientes.map(({ nombre, telefono, email, comentarios, direccion }) =>
      [nombre, telefono, email, comentarios, direccion].map(toField).join(','),
    ),
  ].join('\n')

const toField = (value: string | null) => `"${harmless(value ?? '').replaceAll('"', '""')}"`

/** A spreadsheet would run what looks like a formula, whoever typed it. A telephone number is none. */
const harmless = (value: string) =>
  /^[=+@-]/.test(value) && !/^\+[\d\s().-]{7,}$/.test(value) ? `'${value}` : value
