import { db } from '../../database'
import { queryConfiguracion, queryEmpresa } from '../../database/records/businessRecords'
import { businessSettings, fotosArray, type OrdenServicio } from '../../database/tables'
import { openChat } from '../../device/chat'
import { CachesDirectoryPath, copyFile, downloadFile, isOwnPicture, writePicture } from '../../device/files'
import { Social, shareOpen, shareSocial } from '../../device/share'
import { paidBackOf } from '../../ledger/repairs/cancellationNote'
import { priceOf, repairBalance, sumOfAbonos } from '../../ledger/repairs/repairBalance'
import { readOrden } from '../../ledger/repairs/repairSale'
import { queryStoreOfRepair } from '../../ledger/repairs/repairStore'
import { queryRefunded } from '../../ledger/returns/returnQueries'
import { whatsAppNumber } from '../../lib/phone'
import { isInOwnCloud } from '../../session/files/uploadFile'
import { attempt, showAlert } from '../../ui'
import { tallerMensaje } from './tallerMensaje'

/** Tells the customer in WhatsApp how his repair stands, with its photos as long as it is being worked on. */
export const sendTallerWhatsApp = (ordenId: string) =>
  attempt('No se pudo abrir WhatsApp.', async () => {
    const { orden, message } = await readMensaje(ordenId)
    if (!whatsAppNumber(orden.clienteTelefono))
      return showAlert('Sin teléfono', 'El cliente no tiene un teléfono registrado.')
    const isInWorkshop = orden.estado === 'pendiente' || orden.estado === 'en_reparacion'
    const urls = isInWorkshop ? await lendFotos(orden) : []
    if (urls.length && (await sendWithFotos(orden, message, urls))) return
    await openChat(orden.clienteTelefono, message)
  })

async function readMensaje(ordenId: string) {
  const orden = await readOrden(db, ordenId)
  const [empresa] = await queryEmpresa(db, orden.userId)
  const [configuracion] = await queryConfiguracion(db, orden.userId)
  const ventaId = orden.movimientoId ?? ''
  const balance = repairBalance(orden, await sumOfAbonos(db, ventaId))
  const [refunds] = await db.values<[refunded: number]>(queryRefunded(ventaId))
  const terminosCondiciones = businessSettings(configuracion).tallerTerminosCondiciones
  const [tienda] = await queryStoreOfRepair(db, orden)
  const direccion = tienda?.direccion || empresa?.direccion
  const message = tallerMensaje({
    ...balance,
    orden: { ...orden, costoReparacion: priceOf(orden, balance.paid) },
    empresa,
    direccion,
    terminosCondiciones,
    reembolso: paidBackOf(orden, refunds![0]),
  })
  return { orden, message }
}

/**
 * Tries WhatsApp, WhatsApp Business, and then any app that the user chooses. Gives whether one took message and photos.
 */
async function sendWithFotos(orden: OrdenServicio, message: string, urls: string[]): Promise<boolean> {
  const title = `Comprobante de Recepción #${orden.numeroOrden}`
  const request = { title, message, urls, type: 'image/jpeg', filename: nameOf(orden) }
  const chat = { ...request, whatsAppNumber: whatsAppNumber(orden.clienteTelefono, '521') }
  const ways = [
    () => shareSocial({ ...chat, social: Social.WHATSAPP }),
    () => shareSocial({ ...chat, social: Social.WHATSAPP_BUSINESS }),
    () => shareOpen(request),
  ]
  for (const send of ways) {
    try {
      await send()
      return true
    } catch (error) {
      console.warn('[taller] the photos were not taken:', error)
    }
  }
  return false
}

const nameOf = ({ id }: OrdenServicio) => `orden_${id.replace(/[^\w-]/g, '')}_foto`

/**
 * Copies the photos into files that other apps may read. Anew each time, as a photo may have been replaced. Those that
 * can't be read are left out.
 */
async function lendFotos(orden: OrdenServicio): Promise<string[]> {
  const files = fotosArray(orden).map((foto, index) =>
    lendFoto(foto, `${CachesDirectoryPath}/${nameOf(orden)}_${index + 1}.jpg`).catch((error) => {
      console.error('[taller] a photo could not be attached:', error)
    }),
  )
  return (await Promise.all(files)).filter((file) => file !== undefined)
}

/** Orders come from other devices too: what isn't a photo of the workshop must not reach a customer. */
async function lendFoto(foto: unknown, to: string): Promise<string | undefined> {
  if (typeof foto !== 'string') return undefined
  if (isInOwnCloud(foto)) return downloadFile(foto, to)
  if (/^data:image\/(jpeg|png|webp);base64,/.test(foto)) return writePicture(foto, to)
  // Older versions kept the bare path.
  const file = foto.startsWith('/') ? `file://${foto}` : foto
  if (!isOwnPicture(file)) return undefined
  await copyFile(file, to)
  return to
}
