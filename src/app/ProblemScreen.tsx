import type { DatabaseError } from '../database'
import { confirm, Failed, Loading, Screen } from '../ui'

interface ProblemScreenProps {
  problem: Pick<DatabaseError, 'kind' | 'message'>
  onRepair: () => Promise<void>
}

/** Stands in for the whole app while its database can't be used. */
export function ProblemScreen({ problem, onRepair }: ProblemScreenProps) {
  const askToDelete = async () => {
    const isSure = await confirm(
      'Borrar y descargar de nuevo',
      'Primero se envía lo que aún no está en la nube. Después se descargan otra vez los datos de este dispositivo.',
      { action: 'Continuar' },
    )
    if (isSure) await onRepair()
  }
  return (
    <Screen scroll={false}>
      {problem.kind === 'locked' ? (
        <Loading text={problem.message} />
      ) : problem.kind === 'damaged' ? (
        <Failed
          icon="database-alert-outline"
          title="Error Crítico"
          text={problem.message}
          action={{ label: 'Borrar y descargar de nuevo', onPress: askToDelete }}
        />
      ) : (
        <Failed
          icon="database-alert-outline"
          title="Error Crítico"
          text={`Error de conexión BD: ${problem.message}\n\nNo se pudo conectar a la base de datos local. Por favor, reinicia la aplicación.`}
          action={{ label: 'Intentar de nuevo', onPress: onRepair }}
        />
      )}
    </Screen>
  )
}
