import { write } from '../../database'
import { type PromocionConfig, promocionesConfig } from '../../database/tables'

/** A promotion of Ana's shop that applies by itself: two coffees for the price of one. */
export const savePromotion = (id: string, values: Partial<PromocionConfig> = {}) =>
  write('test', (tx) =>
    tx.insert(promocionesConfig).values({
      id,
      name: id,
      isActive: true,
      applyType: 'auto',
      userId: 'ana',
      condQty: 1,
      condType: 'product',
      condTargetsStr: '["cafe"]',
      rewardQty: 1,
      rewardBenefit: 'free',
      rewardValue: 0,
      rewardType: 'product',
      rewardTargetsStr: '[]',
      ...values,
    }),
  )
