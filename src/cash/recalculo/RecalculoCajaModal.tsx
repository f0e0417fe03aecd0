import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatDate, formatTime } from '../../lib/dates'
import { formatMoney } from '../../lib/money'
import { counted } from '../../lib/text'
import {
  Amount,
  Card,
  DialogWindow,
  Fact,
  Figure,
  Loading,
  MainAction,
  Notice,
  Row,
  Rows,
  Section,
  Sheet,
} from '../../ui'
import type { CashRecalculationSummary } from './summary'

interface RecalculoCajaModalProps {
  visible: boolean
  isLoading: boolean
  resumen?: CashRecalculationSummary
  onClose: () => void
}

/** The dialog of "Recalcular": first that sums are being worked out, then the sums. */
export function RecalculoCajaModal({ visible, isLoading, resumen, onClose }: RecalculoCajaModalProps) {
  if (isLoading) {
    return (
      <DialogWindow title="Recalculando Caja" onClose={() => {}}>
        <View style={styles.loading}>
          <Loading text="Auditando transacciones, abonos, gastos y ajustes del turno actual..." />
        </View>
      </DialogWindow>
    )
  }
  return (
    <Sheet
      visible={visible && resumen !== undefined}
      onClose={onClose}
      icon="calculator-variant-outline"
      title="Auditoría y Recálculo"
      subtitle={resumen && `Turno iniciado: ${startOf(resumen)}`}
      action={<MainAction icon="check" label="Entendido, Saldo Actualizado" onPress={onClose} />}
    >
      {resumen && <Resumen resumen={resumen} />}
    </Sheet>
  )
}

const startOf = ({ fechaInicioTurno }: CashRecalculationSummary) =>
  `${formatDate(fechaInicioTurno)} a las ${formatTime(fechaInicioTurno)}`

const Resumen = ({ resumen }: { resumen: CashRecalculationSummary }) => (
  <>
    <Figure tile="primary" icon="cash-register" label="EFECTIVO ESPERADO EN CAJA">
      <Amount commas value={resumen.efectivoEsperado} variant="headlineSmall" />
    </Figure>
    <Fact
      label="Total global del turno (Efectivo + Tarjeta + Transf.):"
      value={formatMoney(resumen.totalEsperado)}
    />
    <Section>DESGLOSE DE EFECTIVO AUDITADO</Section>
    <Card>
      <Rows>
        <Part
          title="Fondo inicial de apertura"
          subtitle="Monto base al abrir el turno"
          icon="cash-register"
          value={resumen.fondoInicial}
          plain
        />
        <Part
          title="Ventas en efectivo"
          subtitle={counted(resumen.ventasEfectivoCount, 'venta registrada', 'ventas registradas')}
          icon="cash-multiple"
          value={resumen.ventasEfectivo}
        />
        <Part
          title="Abonos recibidos en efectivo"
          subtitle={counted(resumen.abonosEfectivoCount, 'abono registrado', 'abonos registrados')}
          icon="hand-coin-outline"
          value={resumen.abonosEfectivo}
        />
        {resumen.devolucionesEfectivoCount > 0 && (
          <Part
            title="Devoluciones en efectivo"
            subtitle={counted(resumen.devolucionesEfectivoCount, 'movimiento', 'movimientos')}
            icon="keyboard-return"
            value={resumen.devolucionesEfectivo}
          />
        )}
        <Part
          title="Gastos del turno"
          subtitle={counted(resumen.gastosCount, 'gasto registrado', 'gastos registrados')}
          icon="cash-minus"
          value={-resumen.totalGastos}
        />
        {resumen.comprasCajaCount > 0 && (
          <Part
            title="Compras pagadas con caja"
            subtitle={counted(resumen.comprasCajaCount, 'compra', 'compras')}
            icon="cart-arrow-down"
            value={-resumen.comprasCaja}
          />
        )}
        {resumen.ingresosCajaCount > 0 && (
          <Part
            title="Entradas manuales a caja"
            subtitle={counted(resumen.ingresosCajaCount, 'ajuste', 'ajustes')}
            icon="arrow-up-circle-outline"
            value={resumen.ingresosCaja}
          />
        )}
        {resumen.egresosCajaCount > 0 && (
          <Part
            title="Salidas manuales de caja"
            subtitle={counted(resumen.egresosCajaCount, 'ajuste', 'ajustes')}
            icon="arrow-down-circle-outline"
            value={-resumen.egresosCaja}
          />
        )}
      </Rows>
    </Card>
    <Section>OTROS MÉTODOS DE PAGO (NO FÍSICOS EN CAJA)</Section>
    <Card>
      <Rows>
        <Part
          title="Ventas y Abonos con Tarjeta"
          subtitle={counted(
            resumen.ventasTarjetaCount + resumen.abonosTarjetaCount,
            'operación',
            'operaciones',
          )}
          icon="credit-card-outline"
          value={resumen.tarjetaEsperado}
          plain
        />
        <Part
          title="Ventas y Abonos con Transferencia"
          subtitle={counted(
            resumen.ventasTransferenciaCount + resumen.abonosTransferenciaCount,
            'operación',
            'operaciones',
          )}
          icon="bank-transfer"
          value={resumen.transferenciaEsperado}
          plain
        />
      </Rows>
    </Card>
    <Notice>
      El saldo de tu sesión de caja se ha verificado y sincronizado correctamente con todas las operaciones
      del turno actual.
    </Notice>
  </>
)

interface PartProps extends Pick<ComponentProps<typeof Row>, 'title' | 'subtitle' | 'icon'> {
  value: number
  /** Shows the sum without a sign. */
  plain?: boolean
}

const Part = ({ value, plain, ...row }: PartProps) => (
  <Row {...row} below={<Amount commas value={value} signed={!plain} />} />
)

const styles = StyleSheet.create({ loading: { height: 180 } })
