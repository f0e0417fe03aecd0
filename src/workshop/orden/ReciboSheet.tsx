import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { shareTicket } from '../../customers/ticket/shareTicket'
import { db, useLive } from '../../database'
import { queryConfiguracion, queryEmpresa } from '../../database/businessRecords'
import type { OrdenServicio } from '../../database/tables'
import { queryStoreOfRecord } from '../../session/tiendas/tiendasQueries'
import { MainAction, Sheet } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { ReciboServicioTicket } from '../recibo/ReciboServicioTicket'

/** The receipt as the customer gets it, as long as it is drawn. */
export function ReciboSheet({ orden, onClose }: { orden: OrdenServicio; onClose: () => void }) {
  const { sheet } = useSheet(onClose)
  const ticket = useRef<View>(null)
  const empresa = useLive(queryEmpresa(db, orden.userId)).data?.[0]
  const configuracion = useLive(queryConfiguracion(db, orden.userId)).data?.[0]
  const tienda = useLive(queryStoreOfRecord(orden.tiendaId)).data?.[0]
  return (
    <Sheet
      {...sheet}
      title="Recibo de Servicio"
      action={
        <MainAction
          icon="share-variant"
          label="Compartir / Imprimir"
          onPress={() => shareTicket(ticket, orden.clienteNombre, orden.numeroOrden)}
        />
      }
    >
      <View style={styles.ticket}>
        <ReciboServicioTicket
          {...orden}
          ref={ticket}
          empresaNombre={empresa?.nombre}
          empresaLogo={empresa?.logoUrl || configuracion?.logoUrl}
          empresaTelefono={empresa?.telefono}
          tiendaDireccion={tienda?.direccion || empresa?.direccion}
          terminosCondiciones={configuracion?.tallerTerminosCondiciones}
        />
      </View>
    </Sheet>
  )
}

// A receipt is nearly as wide as a phone.
const styles = StyleSheet.create({ ticket: { alignItems: 'center', marginHorizontal: -20 } })
