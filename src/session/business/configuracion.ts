import { eq } from 'drizzle-orm'
import { type Tx, write } from '../../database'
import { queryConfiguracion } from '../../database/records/businessRecords'
import { newRecord } from '../../database/records/newRecord'
import { type ConfiguracionGlobal, configuracionGlobal } from '../../database/tables'
import { deriveId } from '../../lib/ids'
import { openBusiness } from './workplace'

/** Changes settings of the open business. */
export async function saveConfiguracion(changes: Partial<ConfiguracionGlobal>): Promise<void> {
  const ownerId = openBusiness()
  await write('saveConfiguracion', (tx) => writeConfiguracion(tx, ownerId, changes))
}

/** The same inside a write. The first change makes the row of the settings. */
export async function writeConfiguracion(tx: Tx, ownerId: string, changes: Partial<ConfiguracionGlobal>) {
  const [stored] = await queryConfiguracion(tx, ownerId)
  if (stored) {
    await tx.update(configuracionGlobal).set(changes).where(eq(configuracionGlobal.id, stored.id))
    return
  }
  await tx.insertOnce(configuracionGlobal, {
    ...newRecord(ownerId),
    id: deriveId(ownerId, 'configuracion'),
    ...changes,
  })
}
