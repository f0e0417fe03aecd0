import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import {
  DocumentType,
  type Movimiento,
  type MovimientoHistorial,
  type MovimientoProducto,
  movimientoProductos,
  movimientos,
  type Producto,
  productos,
  tiendas,
} from '../src/database/tables'

// A large shop after a year. Always the same one, so that runs can be compared.

const PRODUCTS = 20_000
const DOCUMENTS = 40_000
const LINES = 5
export const STORES = ['centro', 'norte', 'sur']
export const ROWS = (STORES.length + PRODUCTS + DOCUMENTS * (1 + LINES)).toLocaleString('en')

const START = Date.UTC(2025, 0, 1)
const BETWEEN_DOCUMENTS = 12 * 60_000
/** When the last document was made. */
export const END = START + DOCUMENTS * BETWEEN_DOCUMENTS

let seed = 1
const below = (limit: number) => {
  seed = (seed * 48_271) % 2_147_483_647
  return seed % limit
}
/** As long as real ids, and as scattered over the indexes. */
const nextId = () =>
  Array.from({ length: 4 }, () =>
    below(36 ** 4)
      .toString(36)
      .padStart(4, '0'),
  ).join('')

export type TableRows = [table: SQLiteTable, rows: Record<string, unknown>[]]

/** All rows of a business. */
export function createShop(owner: string): TableRows[] {
  seed = 1
  const products = Array.from({ length: PRODUCTS }, (_, index) => createProducto(owner, index))
  const documents = Array.from({ length: DOCUMENTS }, (_, index) => createMovimiento(owner, index))
  const lines = documents.flatMap((document) => createLines(document, products, LINES))
  const stores = STORES.map((id) => ({ ...common(owner, START), id, store__id: id, nombre: id }))
  return [
    [tiendas, stores],
    [productos, products],
    [movimientos, documents],
    [movimientoProductos, lines],
  ]
}

/** The same shop as another app hands it over. */
export function createImportFile() {
  seed = 1
  const products = Array.from({ length: PRODUCTS }, (_, index) => createProducto('', index))
  const documents = Array.from({ length: DOCUMENTS }, (_, index) => createMovimiento('', index))
  return {
    metadata: { version: 1 },
    data: {
      products: products.map((product) => ({
        id: product.id,
        name: product.nombre,
        barcodes: [product.codigoBarras],
        stock: below(50),
        purchasePrice: product.precioCompraPromedio,
        retailPrice: product.precioPublico,
      })),
      documents: documents.map((document) => ({
        id: document.id,
        date: { seconds: document.fecha / 1000 },
        type: document.tipoMovimiento,
        totalCost: document.costoTotal,
        totalUnits: LINES,
        status: document.estadoCompra,
        items: createLines(document, products, LINES).map((line) => ({
          productId: line.productoId,
          quantity: line.cantidad,
          price: line.precioUnitario,
        })),
      })),
    },
  }
}

export const SALE_LINES = 10

/** One more sale in such a shop, with its entry in the audit trail. */
export function createSale(products: Pick<Producto, 'id'>[]) {
  const sale = { ...createMovimiento('lupita', DOCUMENTS - 1), fecha: Date.now() }
  const entry: MovimientoHistorial = {
    ...common(sale.userId, sale.fecha),
    id: nextId(),
    movimientoId: sale.id,
    ordenServicioId: '',
    usuarioId: sale.userId,
    usuarioNombre: 'Guadalupe Hernández',
    fecha: sale.fecha,
    tipoAccion: 'Creación',
    detalles: JSON.stringify({ resumen: `Venta registrada: Total $${sale.costoTotal} (10 items)` }),
  }
  return { sale, lines: createLines(sale, products, SALE_LINES), entry }
}

const common = (userId: string, time: number) => ({
  userId,
  isDeleted: false,
  createdAt: time,
  lastModifiedAt: time,
})

const createProducto = (owner: string, index: number): Producto => ({
  ...common(owner, START),
  id: nextId(),
  // Some names take two lines.
  nombre: `Funda de silicón modelo ${index}${index % 5 ? '' : ' con estampado de flores, correa para la muñeca y soporte'}`,
  descripcion: null,
  codigoBarras: `750${String(index).padStart(10, '0')}`,
  precioCompraPromedio: 20 + below(500),
  costoInicial: null,
  costoInicialEn: null,
  unidoEn: null,
  unidoCon: null,
  precioMayorista: null,
  precioPublico: 49 + below(900),
  imagenLocalUri: null,
  imagenUrl: null,
  categoriaId: `categoria${below(30)}`,
  tipoArticuloId: null,
  marcaId: null,
  proveedorId: null,
  legacy_id: null,
  attributesSummary: null,
  ubicacionId: null,
  parentId: null,
  isKit: false,
})

/** One in fifty is a stock check, nine are purchases, the others sales. */
function createMovimiento(owner: string, index: number): Movimiento {
  const { comprobacion, compra, venta } = DocumentType
  const place = index % 50
  const fecha = START + index * BETWEEN_DOCUMENTS
  return {
    ...common(owner, fecha),
    id: nextId(),
    tipoMovimiento: place === 0 ? comprobacion : place < 10 ? compra : venta,
    clienteId: null,
    proveedorId: null,
    tiendaId: STORES[below(STORES.length)]!,
    fecha,
    metodoPago: 'efectivo',
    estadoCompra: 'Completado',
    comentarios: null,
    costoTotal: 100 + below(2000),
    unidadesTotales: LINES,
    legacy_id: null,
    numeroDocumento: index,
    creadoPorNombre: 'Guadalupe Hernández',
    creadoPorId: owner,
    editadoPorNombre: null,
    editadoPorId: null,
    fechaEdicion: null,
    ordenServicioId: null,
    descontadoDeDeuda: null,
  }
}

const createLines = ({ id, userId, fecha }: Movimiento, products: Pick<Producto, 'id'>[], count: number) =>
  Array.from(
    { length: count },
    (): MovimientoProducto => ({
      ...common(userId, fecha),
      id: nextId(),
      movimientoId: id,
      productoId: products[below(products.length)]!.id,
      nombreManual: null,
      cantidad: 1 + below(5),
      precioUnitario: 49 + below(900),
      parentId: null,
      descuentoPromociones: null,
      movidoEn: null,
      esperado: null,
    }),
  )
