import { type ComponentProps, type RefObject, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { db, useLive } from '../../database'
import { queryEmpresa } from '../../database/records/businessRecords'
import { SecondAction, Sheet, space, Unread } from '../../ui'
import { shareTicket } from '../ticket/shareTicket'
import { TicketComponent } from '../ticket/TicketComponent'
import { handleSMS, handleWhatsApp } from './sendTicket'
import { isRepair, type PlanDetail } from './usePlanesDePagoDetalleLogic'

interface TicketSheetProps {
  plan: PlanDetail
  visible: boolean
  onClose: () => void
}

/** Shows the ticket that the customer gets, with buttons to send it. */
export function TicketSheet({ plan, visible, onClose }: TicketSheetProps) {
  const { venta, clienteNombre } = plan
  const ticket = useRef<View>(null)
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title="Ticket de Pago"
      action={
        <View style={styles.ways}>
          <Way
            icon="whatsapp"
            color="success"
            label="WhatsApp"
            onPress={() => handleWhatsApp(ticket, plan)}
          />
          <Way icon="message-text-outline" label="SMS" onPress={() => handleSMS(ticket, plan)} />
          <Way
            icon="share-variant"
            label="Otro"
            onPress={() => shareTicket(ticket, clienteNombre, venta.numeroDocumento)}
          />
        </View>
      }
    >
      <View style={styles.ticket}>
        <PlanTicket plan={plan} ticketRef={ticket} />
      </View>
    </Sheet>
  )
}

const Way = (way: ComponentProps<typeof SecondAction>) => (
  <SecondAction color="primary" {...way} style={styles.way} />
)

function PlanTicket({ plan, ticketRef }: { plan: PlanDetail; ticketRef: RefObject<View | null> }) {
  const { venta, tienda } = plan
  const { data, error, retry } = useLive(queryEmpresa(db, venta.userId))
  const [now] = useState(Date.now)
  // No ticket without the shop's name on it.
  if (!data) return <Unread error={error} onRetry={retry} />
  const [empresa] = data
  return (
    <TicketComponent
      ref={ticketRef}
      clienteNombre={plan.clienteNombre}
      clienteTelefono={plan.clienteTelefono}
      fecha={now}
      numeroDocumento={venta.numeroDocumento}
      productos={goodsOf(plan)}
      entregados={plan.exchanged}
      pagosDeCambio={plan.exchangePayments}
      nota={plan.nota}
      subtotal={plan.subtotal}
      descuento={plan.descuento}
      ajuste={plan.ajuste}
      totalAbonado={plan.paid}
      devuelto={plan.devuelto}
      reembolso={plan.reembolso}
      withoutSaldo={
        plan.isUnpriced
          ? 'Por determinar tras revisión'
          : plan.estado === 'Cancelado'
            ? plan.estado
            : undefined
      }
      saldoPendiente={plan.owed}
      inFavour={plan.inFavour}
      abonos={plan.abonos}
      empresaNombre={empresa?.nombre}
      empresaLogo={empresa?.logoUrl || empresa?.logoUri}
      tiendaDireccion={tienda?.direccion}
    />
  )
}

/** What the ticket charges for. */
const goodsOf = (plan: PlanDetail) =>
  plan.lines.length && !isRepair(plan)
    ? plan.lines.map(({ nombre, ...line }) => ({ ...line, nombre: nombre ?? 'Producto' }))
    : [{ nombre: plan.servicioConcepto, cantidad: 1, precioUnitario: plan.subtotal }]

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', gap: space.s },
  way: { flex: 1, paddingHorizontal: space.xs },
  // Less padding: a ticket is nearly as wide as a phone.
  ticket: { alignItems: 'center', marginHorizontal: -20 },
})
