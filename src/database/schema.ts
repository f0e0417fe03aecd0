import * as t from './tables'

/** All tables. Their order is the order in which records are exchanged with the cloud. */
export const schema = {
  version: 51,
  tables: [
    t.clientes,
    t.perfiles,
    t.usuarios,
    t.categorias,
    t.tiposArticulo,
    t.marcas,
    t.proveedores,
    t.categoriasTiposArticulo,
    t.categoriasMarcas,
    t.userTiendas,
    t.productos,
    t.productAttributes,
    t.gastos,
    t.tiendas,
    t.stockPorTienda,
    t.movimientos,
    t.movimientoProductos,
    t.configuracionGlobal,
    t.abonos,
    t.empresas,
    t.ubicaciones,
    t.servicios,
    t.movimientoDescuentos,
    t.promocionesConfig,
    t.productoUbicaciones,
    t.kitItems,
    t.cajaSesion,
    t.cortesHistoricos,
    t.cajaAjustes,
    t.movimientoHistorial,
    t.ordenesServicio,
    t.metasVentas,
    t.historialMetas,
  ],
  documents: [t.movimientos, t.ordenesServicio],
  additions: { to: t.movimientos, columns: [t.movimientoProductos.movimientoId, t.abonos.movimientoId] },
  handovers: {
    columns: [
      t.movimientos.tipoMovimiento,
      t.movimientos.metodoPago,
      t.movimientos.estadoCompra,
      t.movimientos.costoTotal,
      t.movimientos.ordenServicioId,
      t.movimientos.clienteId,
    ],
    of: t.handedOver,
  },
  arrivals: {
    state: t.movimientos.estadoCompra,
    arrived: t.PurchaseState.completado,
    moments: [t.movimientos.fecha, t.movimientoProductos.movidoEn],
  },
  lists: [
    { column: t.ordenesServicio.fotos },
    { column: t.promocionesConfig.condTargetsStr, kind: t.promocionesConfig.condType },
    { column: t.promocionesConfig.rewardTargetsStr, kind: t.promocionesConfig.rewardType },
    { column: t.promocionesConfig.specificClientIdsStr, kind: t.promocionesConfig.limitToRegisteredClients },
    { column: t.promocionesConfig.daysOfWeekStr, kind: t.promocionesConfig.limitDaysOfWeek },
  ],
  // A purchase writes these columns, too: it notes the cost that its average began with. So a phone that buys something
  // must not replace a cost that was typed later on another one.
  typed: {
    at: t.productos.costoInicialEn,
    columns: [t.productos.costoInicial, t.productos.precioCompraPromedio],
  },
  // Stock, tills and reports only count sales of type 'Venta'.
  respelt: [{ column: t.movimientos.tipoMovimiento, old: 'venta', value: t.DocumentType.venta }],
}
