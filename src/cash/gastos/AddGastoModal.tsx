import { AmountField, DateField, FormSheet, Section, TextField } from '../../ui'
import type { ScreenProps } from '../../ui/navigation'
import { useGastoForm } from './useGastoForm'

const FROM_TILL = 'Se descuenta de la caja. Si lo pagó el banco, regístralo también en «Ingresar Dinero».'

/** Enters an expense, or edits the one with the id in the parameters. */
export function AddGastoModal({ route }: ScreenProps<'AddGastoModal'>) {
  const gastoId = route.params?.gastoId
  const { form, fields, change } = useGastoForm(gastoId)
  const { nombre, importe, fecha } = fields
  return (
    <FormSheet
      form={form}
      icon={gastoId ? 'cash-edit' : 'cash-minus'}
      title={gastoId ? 'Editar Gasto' : 'Nuevo Gasto'}
      subtitle={gastoId ? 'Actualiza los detalles del gasto' : 'Registra un egreso o gasto operativo'}
      action={gastoId ? 'Guardar Cambios' : 'Guardar Gasto'}
      missing={{ title: 'No se encontró el gasto', icon: 'cash-remove' }}
    >
      <Section>INFORMACIÓN DEL GASTO</Section>
      <TextField
        label="Descripción o concepto"
        required
        placeholder="Ej. Compra de papelería, Pago de luz"
        value={nombre}
        onChangeText={(nombre) => change({ nombre })}
        autoFocus={!gastoId}
      />
      <AmountField
        label="Importe / Monto"
        required
        value={importe}
        onChange={(importe) => change({ importe })}
        hint={gastoId ? undefined : FROM_TILL}
      />
      <DateField label="Fecha del gasto" value={fecha} onChange={(fecha) => change({ fecha })} />
    </FormSheet>
  )
}
