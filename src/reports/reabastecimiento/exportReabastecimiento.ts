import { printPage } from '../../device/print'
import { isoDay } from '../../lib/dates'
import { shareFile } from '../../session/files/shareFile'
import { attempt, showAlert } from '../../ui'
import { reabastecimientoHtml } from './reabastecimientoHtml'
import type { ReabastecimientoItem } from './readReabastecimiento'

/** Offers the whole report as a PDF to other apps; a browser prints it. */
export async function exportReabastecimiento(
  items: readonly ReabastecimientoItem[],
  tienda?: string,
): Promise<void> {
  if (!items.length) {
    void showAlert('Sin datos', 'No hay productos en el reporte de reabastecimiento para exportar.')
    return
  }
  await attempt('No se pudo generar o compartir el archivo PDF.', async () => {
    const address = await printPage(reabastecimientoHtml(items, tienda))
    if (!address) return
    const name = `reporte_reabastecimiento_${isoDay(Date.now())}.pdf`
    await shareFile(address, 'Reporte de Reabastecimiento', 'Reporte de reabastecimiento en PDF', name)
  })
}
