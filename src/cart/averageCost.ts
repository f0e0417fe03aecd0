import type { Producto, Servicio } from '../database/tables'

/** What searches show as the price of a product to those who may know it. */
export const averageCost = ({ precioCompraPromedio }: Producto | Servicio) => precioCompraPromedio || null
