import { db, type Tx, write } from '../../database'
import { servicios } from '../../database/tables'
import { openShop, saveKitItem, saveOrden, saveProducto } from '../../database/testing/testShop'
import { DAY } from '../../lib/dates'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { createDocument, type NewDocument } from '../documents/createDocument'
import { deleteDocument } from '../documents/deleteDocument'
import { readLines } from '../documents/readDocument'
import { updateDocument } from '../documents/updateDocument'
import { recordAbono } from '../plans/abonos'
import { payBackRepair, payBackSale } from '../plans/payBack'
import { cancelRepair, deliverRepair, editRepair, receiveRepair } from '../repairs/repairEvents'
import { changeRepairPart } from '../repairs/repairParts'

// Small shops whose sums are worked out by hand: the till, all reports and the goals must agree with them. Costs are
// café 20, taza 50, and for the service "afinar" 30; the kit holds two coffees and a cup.

/** The months' first moment; all that happens in these shops happens in June. */
export const JUNE = new Date(2026, 5, 1).getTime()
export const JULY = new Date(2026, 6, 1).getTime()

interface SmallShop {
  name: string
  open: () => Promise<unknown>
  /** The cash of the month in the till. */
  cash: number
  /** What sales brought in and what that cost, then the same of returns and exchanges on paid sales. */
  ventas: [income: number, cost: number]
  devoluciones?: [income: number, cost: number]
  /** How many sales and instalments were taken; only some shops tell. */
  transacciones?: number
  compras?: number
  gastos?: number
}

const act = <T>(work: (tx: Tx) => Promise<T>) => write('test', work)
const save = (document: Omit<NewDocument, 'tiendaId'>) =>
  act((tx) => createDocument(tx, { tiendaId: 'centro', metodoPago: 'efectivo', ...document }))
const of = (productoId: string, precioUnitario: number, cantidad = 1) => ({
  productoId,
  precioUnitario,
  cantidad,
})
type Piece = ReturnType<typeof of>

const sell = async (pieces: Piece[], metodoPago = 'efectivo') =>
  (await save({ tipoMovimiento: 'Venta', metodoPago, lines: pieces })).id
const pay = (ventaId: string, monto: number) =>
  act((tx) => recordAbono(tx, ventaId, { monto, metodoPago: 'Efectivo' }))

/** Some of the first goods of a sale come back, perhaps for others. */
async function takeBack(
  ventaId: string,
  {
    cantidad = 1,
    broken = false,
    refund = 0,
    deducted = 0,
    descontarCaja = true,
    for: taken = [] as Piece[],
  },
) {
  const sold = (await readLines(db, ventaId))[0]!
  const back = { ...of(sold.productoId!, sold.precioUnitario, cantidad), parentId: sold.id }
  const value = (pieces: Piece[]) =>
    pieces.reduce((sum, { cantidad, precioUnitario }) => sum + cantidad * precioUnitario, 0)
  await save({
    tipoMovimiento: 'Devolución',
    costoTotal: value(taken) - value([back]),
    estadoCompra: JSON.stringify({ montoReembolsado: refund, descontarCaja }),
    descontadoDeDeuda: deducted,
    lines: [
      { ...back, nombreManual: broken ? 'defectuoso' : 'devolucion_vendible' },
      ...taken.map((piece) => ({ ...piece, nombreManual: 'cambio_salida' })),
    ],
    audit: { resumen: 'Devolución' },
  })
}

const receive = async (abono: number) => {
  const money = { costoReparacion: 800, abono, saldoPendiente: 800 - abono, metodoPagoAbono: 'Efectivo' }
  await saveOrden('bici', { ...money, fechaIngreso: Date.now() })
  await act((tx) => receiveRepair(tx, 'bici', []))
}

const shops: SmallShop[] = [
  {
    name: 'a kit costs its components, also when it comes back',
    open: async () => {
      const venta = await sell([of('kit', 200, 3)])
      await takeBack(venta, { refund: 200 })
      await takeBack(venta, { broken: true, refund: 200 })
    },
    cash: 200,
    ventas: [600, 270],
    devoluciones: [-400, -90],
  },
  {
    name: 'a service and a kit without components cost their average',
    open: () => sell([of('afinar', 100), of('vacio', 100, 2)]),
    cash: 300,
    ventas: [300, 44],
  },
  {
    name: 'a plan wholly returned leaves neither income nor cost',
    open: async () => {
      const venta = await sell([of('cafe', 100, 3)], 'credito')
      await pay(venta, 100)
      await takeBack(venta, { cantidad: 3, refund: 100 })
    },
    cash: 0,
    ventas: [0, 0],
  },
  {
    name: 'a plan costs with each peso, and what came back broken at once',
    open: async () => {
      const venta = await sell([of('taza', 100, 4)], 'apartado')
      await pay(venta, 150)
      await takeBack(venta, { broken: true })
    },
    cash: 150,
    // He keeps three cups for 300 pesos, half of them paid.
    ventas: [150, 75 + 50],
  },
  {
    name: 'a plan that was paid before the sale was corrected gives back what is too much, and its cost stays',
    open: async () => {
      const venta = await sell([of('cafe', 39.9, 10)], 'credito')
      await takeBack(venta, { cantidad: 2, deducted: 79.8 })
      await pay(venta, 319.2)
      const [line] = await readLines(db, venta)
      await act((tx) => updateDocument(tx, venta, { lines: [{ ...line!, cantidad: 9 }] }))
      await act((tx) => payBackSale(tx, venta, { monto: 39.9, metodoPago: 'Efectivo' }))
    },
    cash: 279.3,
    ventas: [279.3, 7 * 20],
  },
  {
    name: 'what is given away costs on its day, on credit too, until it comes back',
    open: async () => {
      await sell([of('taza', 0)])
      const venta = await sell([of('taza', 0, 3)], 'credito')
      await takeBack(venta, { cantidad: 2 })
    },
    cash: 0,
    ventas: [0, 200],
    devoluciones: [0, -100],
  },
  {
    name: 'a free repair costs when it was delivered, though it comes back under warranty',
    open: async () => {
      await saveOrden('bici', { fechaIngreso: Date.now() })
      await act((tx) => changeRepairPart(tx, 'bici', of('taza', 90)))
      await act((tx) => deliverRepair(tx, 'bici', 'Efectivo'))
      await act((tx) => editRepair(tx, 'bici', { estado: 'en_reparacion' }))
    },
    cash: 0,
    ventas: [0, 50],
  },
  {
    name: 'an exchange on a paid sale',
    open: async () => {
      const venta = await sell([of('taza', 100)])
      await takeBack(venta, { for: [of('cafe', 80, 3)] })
    },
    cash: 240,
    ventas: [100, 50],
    devoluciones: [140, 10],
  },
  {
    name: 'a refund from elsewhere is no matter of the till',
    open: async () => takeBack(await sell([of('taza', 100)]), { refund: 60, descontarCaja: false }),
    cash: 100,
    ventas: [100, 50],
    devoluciones: [-60, -50],
  },
  {
    name: 'deleted sales take their instalments along',
    open: async () => {
      const venta = await sell([of('taza', 100)], 'credito')
      await pay(venta, 40)
      await act((tx) => deleteDocument(tx, venta))
    },
    cash: 0,
    ventas: [0, 0],
  },
  {
    name: 'a repair paid when it is fetched',
    open: async () => {
      await receive(0)
      await act((tx) => changeRepairPart(tx, 'bici', of('taza', 90)))
      await act((tx) => deliverRepair(tx, 'bici', 'Efectivo'))
    },
    cash: 800,
    ventas: [800, 50],
  },
  {
    name: 'a cancelled repair keeps its income, its parts and the expense of its refund',
    open: async () => {
      await receive(300)
      await act((tx) => changeRepairPart(tx, 'bici', of('taza', 90)))
      await act((tx) => cancelRepair(tx, 'bici', { tiendaId: 'centro', monto: 200 }))
    },
    cash: 100,
    ventas: [300, 50],
    gastos: 200,
  },
  {
    name: 'what was paid too much for a repair is paid back, and is no sale more',
    open: async () => {
      await receive(200)
      await act((tx) => changeRepairPart(tx, 'bici', of('taza', 90)))
      await act((tx) => deliverRepair(tx, 'bici', 'Efectivo'))
      await act((tx) => editRepair(tx, 'bici', { costoReparacion: 500 }))
      await act((tx) => payBackRepair(tx, 'bici', { monto: 300, metodoPago: 'Efectivo' }))
    },
    cash: 500,
    ventas: [500, 50],
    transacciones: 2,
  },
  {
    name: 'purchases are shown, quotations are none',
    open: async () => {
      const purchase = { tipoMovimiento: 'Compra', metodoPago: 'caja' } as const
      await save({ ...purchase, estadoCompra: 'Pendiente', lines: [of('taza', 50, 2)] })
      await save({ ...purchase, estadoCompra: 'Cotizacion', lines: [of('taza', 50, 2)] })
    },
    cash: -100,
    ventas: [0, 0],
    compras: 100,
  },
  {
    name: 'goods of two sales that older versions took back at once count for the first one, and only there',
    open: async () => {
      const sales = [await sell([of('cafe', 60, 2)]), await sell([of('taza', 100)], 'credito')]
      await pay(sales[1]!, 100)
      const sold = await Promise.all(sales.map(async (id) => (await readLines(db, id))[0]!))
      await save({
        tipoMovimiento: 'Devolución',
        costoTotal: -220,
        estadoCompra: JSON.stringify({ montoReembolsado: 220, descontarCaja: true }),
        lines: sold.map(({ id, productoId, precioUnitario, cantidad }) => ({
          ...of(productoId!, precioUnitario, cantidad),
          parentId: id,
          nombreManual: 'devolucion_vendible',
        })),
        audit: { resumen: 'Devolución' },
      })
    },
    cash: 0,
    ventas: [220, 90],
    devoluciones: [-220, -90],
  },
]

/** For `it.each`: opens a shop in the middle of June and lets its month happen. */
export const smallShops = shops.map(({ name, open, ...expected }) => ({
  name,
  ...expected,
  open: async () => {
    let now = JUNE + 15 * DAY
    jest.spyOn(Date, 'now').mockImplementation(() => ++now)
    useDatabaseSelectionStore.setState({ selectedOwnerId: 'ana' })
    await openShop('centro')
    await saveProducto('cafe', { precioCompraPromedio: 20 })
    await saveProducto('taza', { precioCompraPromedio: 50 })
    await saveProducto('kit', { isKit: true, precioCompraPromedio: 999 })
    await saveProducto('vacio', { isKit: true, precioCompraPromedio: 7 })
    await saveKitItem('kit', 'cafe', { cantidad: 2 })
    await saveKitItem('kit', 'taza')
    await act((tx) =>
      tx.insert(servicios).values({
        id: 'afinar',
        nombre: 'Afinar',
        precioPublico: 100,
        precioCompraPromedio: 30,
        categoriaId: '',
        userId: 'ana',
        isDeleted: false,
        createdAt: 1,
        lastModifiedAt: 1,
      }),
    )
    await open()
  },
}))
