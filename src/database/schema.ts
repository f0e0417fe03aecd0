import * as t from './tables'

/** All tables. Their order is the order in which records are exchanged with the cloud. */
export const schema = {
  // Written into the file for whoever looks into one. A new column doesn't raise it: each start compares file and declarations.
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
  // Each line arrives before the document that it belongs to.
  documents: [t.movimientos, t.ordenesServicio],

  // The rest says what becomes of a record that two phones have changed before they heard of each other. Of any other
  // column the value that was sent last stands. `Schema` tells what each list does, and `src/ledger/joining` joins what
  // is more than columns.

  // Ana deletes a sale, while Beto takes a payment for it or adds goods: it is restored.
  additions: { to: t.movimientos, columns: [t.movimientoProductos.movimientoId, t.abonos.movimientoId] },
  // Ana deletes an order, while Beto marks it as arrived or pays it from the till: it is restored, too.
  handovers: {
    columns: [
      t.movimientos.tipoMovimiento,
      t.movimientos.metodoPago,
      t.movimientos.estadoCompra,
      t.movimientos.costoTotal,
      t.movimientos.unidadesTotales,
      t.movimientos.ordenServicioId,
      t.movimientos.clienteId,
      t.movimientos.fecha,
    ],
    of: t.handedOver,
  },
  // Both mark an order as arrived: it has arrived when the first of them said so.
  arrivals: {
    state: t.movimientos.estadoCompra,
    arrived: t.PurchaseState.completado,
    moments: [t.movimientos.fecha, t.movimientoProductos.movidoEn],
  },
  // Both add something to a list: it has what either of them has added.
  lists: [
    { column: t.ordenesServicio.fotos },
    { column: t.promocionesConfig.condTargetsStr, kind: t.promocionesConfig.condType },
    { column: t.promocionesConfig.rewardTargetsStr, kind: t.promocionesConfig.rewardType },
    { column: t.promocionesConfig.specificClientIdsStr, kind: t.promocionesConfig.limitToRegisteredClients },
    { column: t.promocionesConfig.daysOfWeekStr, kind: t.promocionesConfig.limitDaysOfWeek },
  ],
  // Both type a price: the one that was typed last stands, though its phone may have sent it first.
  latestByOutbox: [
    t.productos.precioPublico,
    t.productos.precioMayorista,
    t.servicios.precioPublico,
    t.servicios.precioMayorista,
    t.clientes.telefono,
    t.ordenesServicio.clienteTelefono,
  ],
  // The same for a cost. A purchase writes it, too, and must not replace one that was typed later: so its time has a
  // column of its own.
  latestByColumn: {
    at: t.productos.costoInicialEn,
    columns: [t.productos.costoInicial, t.productos.precioCompraPromedio],
  },
  // Both take the sizes of a product away: what it sold or counted since the first time is its own.
  earliest: [t.productos.unidoEn],

  // Stock, tills and reports only count sales of type 'Venta'.
  respelt: [{ column: t.movimientos.tipoMovimiento, old: 'venta', value: t.DocumentType.venta }],
}
