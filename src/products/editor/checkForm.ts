import { Problem } from '../../lib/problems'
import { type ItemForm, isSame, type VariantEntry } from './itemForm'

/** Refuses what can't be saved, with a text for the user. Numbers that nobody touched are as they are. */
export function checkForm(before: ItemForm | undefined, form: ItemForm): void {
  if (!form.nombre.trim()) throw new Problem('El nombre del artículo es obligatorio.')
  const check = (
    part: Partial<ItemForm & VariantEntry>,
    was: Partial<ItemForm & VariantEntry> | undefined,
    whose = '',
  ) => {
    for (const [field, label] of Object.entries(NUMBERS)) {
      const value = part[field as keyof typeof NUMBERS]
      if (value === undefined || value >= 0 || isSame(value, was?.[field as keyof typeof NUMBERS])) continue
      throw new Problem(`Revisa ${label}${whose}: escribe un número de 0 o más.`)
    }
  }
  check(form, before)
  for (const entry of form.variants) {
    const was = entry.id ? before?.variants.find(({ id }) => id === entry.id) : undefined
    check(entry, was, ` de "${Object.values(entry.attributes).join(' / ')}"`)
  }
}

const NUMBERS = {
  precioCompra: 'el precio de compra',
  precio: 'el precio público',
  stock: 'el stock',
  stockInicial: 'el stock',
  stockMinimo: 'el stock mínimo',
}
