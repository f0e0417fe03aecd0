import type { Movimiento, OrdenServicio, PromocionConfig } from '../database/tables'
import { mayRemove } from '../documents/documentosService'
import { bandOf, type ListedDocument } from '../documents/lista/documentLook'
import { repairState } from '../ledger/repairs/repairStates'
import { evaluatePromotion, type Line } from '../sales/promociones/evaluatePromotion'
import type { Permissions } from '../session/business/permissions'
import { businessType } from '../settings/empresa/businessTypes'

/** What pages make of records that hold a word which the app doesn't know. */
const readRecordsWith = (word: string) => {
  const documento = { costoTotal: 5, paid: 0, returned: 0, deducted: 0 } as ListedDocument
  const rule = { condQty: 1, condType: word, rewardQty: 1, rewardBenefit: 'free', rewardType: word }
  const line = { price: 5, quantity: 2, product: { id: 'pan' } } as Line
  return {
    sale: typeof bandOf({ ...documento, tipoMovimiento: 'Venta', metodoPago: word })?.label,
    purchase: bandOf({ ...documento, tipoMovimiento: 'Compra', estadoCompra: word })?.color,
    repair: repairState({ estado: word } as unknown as OrdenServicio).color,
    business: typeof businessType(word).label,
    canBeDeleted: mayRemove({ tipoMovimiento: word } as unknown as Movimiento, {} as Permissions),
    takenOff: evaluatePromotion(rule as PromocionConfig, [line], null),
  }
}

// Each object of the language knows these two. One such record would close its page for the whole shop.
it.each(['constructor', '__proto__'])(
  'reads records with the word "%s" like those with any other',
  (word) => {
    expect(readRecordsWith(word)).toEqual(readRecordsWith('nuevo'))
  },
)
