import type { IconName } from '../../ui'

/** How an instalment can be paid, as it is stored. */
export const metodosPago: { label: string; icon: IconName }[] = [
  { label: 'Efectivo', icon: 'cash' },
  { label: 'Tarjeta', icon: 'credit-card-outline' },
  { label: 'Transferencia', icon: 'bank-transfer' },
  { label: 'Otro', icon: 'dots-horizontal-circle-outline' },
]
