import { openBusiness } from '../../session/business/workplace'
import { attempt, Card, SecondAction, showAlert, space, Text } from '../../ui'
import { reordenarFoliosTallerPorFecha } from '../tallerFolioService'

/** Closes the gaps that deleted orders leave in the folios. */
export const FoliosCard = () => (
  <Card title="Reorganizar Folios de Recibos" icon="format-list-numbered" padded style={{ gap: space.m }}>
    <Text variant="bodySmall" color="textSecondary">
      Corrige y actualiza cronológicamente todos los números de folio (#00001, #00002...) de los recibos de
      taller según su fecha de recepción formal.
    </Text>
    <SecondAction icon="sync" label="Reordenar Folios por Fecha" onPress={reorder} />
  </Card>
)

const reorder = () =>
  attempt('Ocurrió un error al reorganizar los folios.', async () => {
    void showAlert('Folios', describe(await reordenarFoliosTallerPorFecha(openBusiness())))
  })

function describe({ updatedCount, totalCount }: { updatedCount: number; totalCount: number }): string {
  if (!totalCount) return 'No hay recibos de taller registrados para reordenar.'
  return updatedCount
    ? `¡Folios actualizados correctamente! Se ajustaron ${updatedCount} de ${totalCount} recibos de taller.`
    : `Todos los recibos (${totalCount}) ya se encuentran correctamente foliados por fecha de recepción.`
}
