import { explainUnsent } from '../../../session/sync/push/explainUnsent'
import { useUnsent } from '../../../session/sync/push/useUnsent'
import { countChanges } from '../../../session/sync/syncProblems'
import { Notice } from '../../../ui'

/** Says that changes stay on this device although there is a connection. Nobody would notice for weeks. */
export function UnsentNotice() {
  const unsent = useUnsent()
  if (!unsent.refused && !unsent.isStuck) return null
  return (
    <Notice color="danger" action={{ label: 'Qué hacer', onPress: () => explainUnsent(unsent) }}>
      {countChanges(unsent.refused || unsent.waiting)} sin enviar
    </Notice>
  )
}
