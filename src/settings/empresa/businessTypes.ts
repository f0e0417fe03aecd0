import { lookUp } from '../../lib/lookUp'

/** Where a kind of business is called otherwise than it is stored. */
const names: Record<string, string> = {
  Electronica: 'Electrónica',
  Ferreteria: 'Ferretería',
  Libreria: 'Librería',
  Papeleria: 'Papelería',
  Ropa: 'Ropa y Accesorios',
}

/** For a `SelectField`. */
export const businessType = (value: string) => ({ value, label: lookUp(names, value) ?? value })
