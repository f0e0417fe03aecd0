/** Goods are sold by weight too, and 0.3 - 0.1 is 0.19999999999999998. */
export const roundQuantity = (quantity: number): number => Math.round(quantity * 1e6) / 1e6 || 0
