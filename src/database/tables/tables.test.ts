import {
  businessSettings,
  type ConfiguracionGlobal,
  condTargets,
  DocumentType,
  type Empresa,
  fechaVencimientoGarantia,
  filtrosObjetivoObj,
  formatDocumentNumber,
  fotosArray,
  hitosHabilitadosArray,
  isGarantiaVigente,
  isLibreria,
  isTallerActivo,
  isTallerMovement,
  type OrdenServicio,
  type PromocionConfig,
  paymentInstrument,
  refundInfo,
  variantName,
  variantOptions,
  variantSummary,
} from './'

const { venta, devolucion } = DocumentType

describe('documents', () => {
  const sale = { ordenServicioId: null, tipoMovimiento: venta, comentarios: null }

  it.each([
    [undefined, false],
    [sale, false],
    [{ ...sale, ordenServicioId: '' }, false],
    [{ ...sale, ordenServicioId: 'o1' }, true],
    [{ ...sale, tipoMovimiento: 'taller' as DocumentType }, true],
    [{ ...sale, comentarios: 'Liquidación Taller #3 - Celular A54' }, true],
    [{ ...sale, comentarios: 'Cobro de Taller #7' }, true],
    [{ ...sale, comentarios: 'ver taller orden 7' }, false],
  ])('tells workshop sales: %j', (movimiento, expected) => {
    expect(isTallerMovement(movimiento)).toBe(expected)
  })

  it.each([
    ['{"montoReembolsado":30,"descontarCaja":false}', 30, false],
    ['{"montoReembolsado":0,"descontarCaja":true}', 0, true],
    ['{"montoReembolsado":"30","descontarCaja":0}', 50, true],
    ['{"montoReem', 50, true],
    ['', 50, true],
  ])('reads the refund of a return from %j', (estadoCompra, montoReembolsado, descontarCaja) => {
    expect(refundInfo({ estadoCompra, costoTotal: -50 })).toEqual({ montoReembolsado, descontarCaja })
  })

  it.each([
    ['Efectivo', venta, 'efectivo'],
    ['contado', venta, 'efectivo'],
    ['efectivo_caja', venta, 'efectivo'],
    ['efectivo_caja', devolucion, undefined],
    ['Tarjeta', undefined, 'tarjeta'],
    ['apartado', venta, undefined],
    ['Otro', undefined, undefined],
  ])('takes "%s" of a %s for %s', (metodoPago, tipoMovimiento, instrument) => {
    expect(paymentInstrument({ metodoPago, tipoMovimiento })).toBe(instrument)
  })

  it.each([
    [512, '#000512'],
    [1234567, '#1234567'],
    [null, '#k3j9x2'],
  ])('shows the number %s as %s', (numeroDocumento, text) => {
    expect(formatDocumentNumber({ id: 'k3j9x2abcdef', numeroDocumento })).toBe(text)
  })
})

describe('products', () => {
  it('names a variant by its values in the order of the option names', () => {
    const summary = variantSummary({ Tamaño: 'M', Color: 'Azul' })
    expect(variantName('Playera ', summary)).toBe('Playera - Azul / M')
  })

  it('keeps the readable options of a product', () => {
    const color = { name: 'Color', values: ['Azul'] }
    expect(variantOptions(JSON.stringify([color, null, { name: 'Talla' }]))).toEqual([color])
    expect(variantOptions('{"name":"Color"}')).toEqual([])
  })
})

describe('lists kept as text', () => {
  it.each([
    ['["a","b"]', ['a', 'b']],
    ['', []],
    [null, []],
    ['{}', []],
    ['["a"', []],
  ])('reads %j', (text, list) => {
    expect(condTargets({ condTargetsStr: text } as PromocionConfig)).toEqual(list)
    expect(fotosArray({ fotos: text })).toEqual(list)
  })

  it('announces the usual milestones unless others were chosen', () => {
    expect(hitosHabilitadosArray({ hitosHabilitados: '{}' })).toEqual([50, 80, 100, 120])
    expect(hitosHabilitadosArray({ hitosHabilitados: '[]' })).toEqual([])
  })

  it('reads the filters of a goal', () => {
    const none = { productos: [], categorias: [], tiposArticulo: [], marcas: [] }
    expect(filtrosObjetivoObj({ filtrosObjetivo: '{"productos":["p1",2],"marcas":"m1"}' })).toEqual({
      ...none,
      productos: ['p1'],
    })
    expect(filtrosObjetivoObj({ filtrosObjetivo: '["p1"]' })).toEqual(none)
  })
})

it('keeps the warranty of a repair up to the last moment', () => {
  const order = { estado: 'entregado', fechaEntrega: 1000, diasGarantia: 1 } as OrdenServicio
  const end = 1000 + 24 * 3600 * 1000
  expect(isGarantiaVigente(order, end)).toBe(true)
  expect(isGarantiaVigente(order, end + 1)).toBe(false)
  expect(isGarantiaVigente({ ...order, estado: 'cancelado' }, end)).toBe(false)
  expect(fechaVencimientoGarantia({ ...order, diasGarantia: 0 })).toBeUndefined()
})

describe('business', () => {
  const settings = (values: Partial<ConfiguracionGlobal>) =>
    ({ tallerModuloActivo: null, tipoNegocio: null, ...values }) as ConfiguracionGlobal

  it('takes 0 as a choice, nothing as the default', () => {
    const chosen = settings({ stockMinimoGeneral: 0, tallerHorasEntregaDefecto: null })
    expect(businessSettings(chosen)).toMatchObject({ stockMinimoGeneral: 0, tallerHorasEntregaDefecto: 2 })
  })

  it.each([
    [undefined, 'Abarrotes', false],
    [undefined, 'Taller', true],
    [settings({ tallerModuloActivo: false, tipoNegocio: 'Taller' }), null, false],
    [settings({ tipoNegocio: 'Celulares' }), null, true],
    [settings({ tipoNegocio: 'Abarrotes' }), 'Taller', false],
    [settings({ tipoNegocio: '' }), 'Electronica', true],
  ])('switches the workshop by choice or kind of business: %j, %s', (configuracion, tipoNegocio, active) => {
    expect(isTallerActivo(configuracion, { tipoNegocio } as Empresa)).toBe(active)
  })

  it('knows a bookshop with and without accent', () => {
    expect([' LIBRERÍA ', 'Libreria', 'Papeleria', null].map(isLibreria)).toEqual([true, true, false, false])
  })
})
