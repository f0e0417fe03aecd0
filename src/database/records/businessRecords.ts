import type { Reader } from '../file/connect'
import { ownedBy, sameEverywhere } from '../query/conditions'
import { configuracionGlobal, empresas } from '../tables'

/** The company data of an owner: one row, or none yet. */
export const queryEmpresa = (reader: Reader, ownerId: string) =>
  reader.select().from(empresas).where(ownedBy(empresas, ownerId)).orderBy(sameEverywhere(empresas)).limit(1)

/** The settings of an owner's business, for `businessSettings`: one row, or none yet. */
export const queryConfiguracion = (reader: Reader, ownerId: string) =>
  reader
    .select()
    .from(configuracionGlobal)
    .where(ownedBy(configuracionGlobal, ownerId))
    .orderBy(sameEverywhere(configuracionGlobal))
    .limit(1)
