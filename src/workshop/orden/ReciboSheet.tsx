import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { printTicket, shareTicket } from '../../customers/ticket/shareTicket'
import { db, useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { queryConfiguracion, queryEmpresa } from '../../database/records/businessRecords'
import type { OrdenServicio } from '../../database/tables'
import { formatFolioTaller } from '../../database/tables'
import { canShareFiles } from '../../device/share'
import { paidBackOf } from '../../ledger/repairs/cancellationNote'
import { queryStoreOfRepair } from '../../ledger/repairs/repairStore'
import { queryRefunded } from '../../ledger/returns/returnQueries'
import { MainAction, Sheet, Unread } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { ReciboServicioTicket } from '../recibo/ReciboServicioTicket'

/** The receipt as the customer gets it, as long as it is drawn. */
export function ReciboSheet({ orden, onClose }: { orden: OrdenServicio; onClose: () => void }) {
  const { sheet } = useSheet(onClose)
  const ticket = useRef<View>(null)
  const { data, error, retry } = joinReads({
    empresas: useLive(queryEmpresa(db, orden.userId)),
    configuraciones: useLive(queryConfiguracion(db, orden.userId)),
    tiendas: useLive(queryStoreOfRepair(db, orden)),
    refunds: useLive(queryRefunded(orden.movimientoId ?? '')),
  })
  const [empresa] = data?.empresas ?? []
  const [configuracion] = data?.configuraciones ?? []
  const [tienda] = data?.tiendas ?? []
  return (
    <Sheet
      {...sheet}
      title="Recibo de Servicio"
      action={
        <MainAction
          icon="share-variant"
          label="Compartir / Imprimir"
          disabled={!data}
          onPress={() =>
            canShareFiles()
              ? shareTicket(ticket, orden.clienteNombre, orden.numeroOrden)
              : printTicket(ticket, `Recibo de Servicio ${formatFolioTaller(orden)}`)
          }
        />
      }
    >
      <View style={styles.ticket}>
        {data ? (
          <ReciboServicioTicket
            {...orden}
            ref={ticket}
            reembolso={paidBackOf(orden, data.refunds[0]?.[0] ?? 0)}
            empresaNombre={empresa?.nombre}
            empresaLogo={empresa?.logoUrl || configuracion?.logoUrl}
            empresaTelefono={empresa?.telefono}
            tiendaDireccion={tienda?.direccion || empresa?.direccion}
            terminosCondiciones={configuracion?.tallerTerminosCondiciones}
          />
        ) : (
          // A receipt without the terms of the shop would bind nobody to them.
          <Unread error={error} onRetry={retry} />
        )}
      </View>
    </Sheet>
  )
}

// A receipt is nearly as wide as a phone.
const styles = StyleSheet.create({ ticket: { alignItems: 'center', marginHorizontal: -20 } })
