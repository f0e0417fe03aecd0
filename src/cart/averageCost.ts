import type { Producto, Servicio } from '../database/tables'

/** What searches show as the price of a product to those who may know its cost. */
export const averageCost = ({ precioCompraPromedio }: Producto | Servicio) => precioCompraPromedio || null

const hidden = () => null

/** What searches of goods that are bought or moved show as their price: their cost, or nothing. */
export const costFor = (seesCosts: boolean) => (seesCosts ? averageCost : hidden)
