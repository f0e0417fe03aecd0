import { db, write } from '../database'
import { type MetaVenta, metasVentas } from '../database/tables'
import { getRangoFechasPeriodo } from './periods'

/** A goal of Ana's shop in pesos, for the current month. */
export async function saveMeta(values: Partial<MetaVenta> = {}): Promise<MetaVenta> {
  const [meta] = await write('test', (tx) =>
    tx
      .insert(metasVentas)
      .values({
        nombre: 'Mes',
        tipoAmbito: 'global',
        tipoPeriodo: 'mensual',
        tipoObjetivo: 'monto',
        montoObjetivo: 1000,
        moneda: 'MXN',
        activa: true,
        incluirTaller: true,
        userId: 'ana',
        ...getRangoFechasPeriodo(values.tipoPeriodo ?? 'mensual', Date.now()),
        ...values,
      })
      .returning(),
  )
  return meta!
}

export const readMeta = async (id: string) =>
  (await db.select().from(metasVentas)).find((meta) => meta.id === id)!
