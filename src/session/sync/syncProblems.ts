import { DatabaseError } from '../../database'
import { counted } from '../../lib/text'
import { isOffline, SilentCloud } from '../firebase/reachability'

/** "1 cambio" or "12 cambios". */
export const countChanges = (count: number) => counted(count, 'cambio', 'cambios')

/** Why the synchronisation failed, in words for the user. */
export function describeProblem(error: unknown): string {
  if (isOffline(error)) return 'No hay conexión con la nube. Revisa tu internet.'
  if (error instanceof SilentCloud || codeOf(error) === 'resource-exhausted') {
    return 'Hay internet, pero la nube no responde. Quizá llegó a su límite de uso de hoy.'
  }
  if (isRefusal(error)) return 'La nube no permite abrir los datos de este negocio.'
  if (error instanceof DatabaseError && ['full', 'damaged', 'locked'].includes(error.kind))
    return error.message
  return 'No se pudieron sincronizar tus datos.'
}

/** Whether the same may succeed later: the cloud couldn't be reached, or had trouble of its own. */
export const isCloudTrouble = (error: unknown) =>
  isOffline(error) || error instanceof SilentCloud || (codeOf(error) !== undefined && !isRefusal(error))

export const isRefusal = (error: unknown) => codeOf(error) === 'permission-denied'

const codeOf = (error: unknown) => (error as { code?: string } | null)?.code
