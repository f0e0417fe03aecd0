import { sumMoney } from '../../lib/money'

/** What a repair brings the shop for its work: its price without what its parts have cost. It is never below 0. */
export const repairProfit = (price: number, costOfParts: number): number =>
  Math.max(0, sumMoney([price, -costOfParts]))
