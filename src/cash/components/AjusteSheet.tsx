import type { CajaAjuste } from '../../database/tables'
import { formatMoney, toCents } from '../../lib/money'
import { useStaysInStore, useWorkplace } from '../../session/business/workplace'
import { AmountField, confirm, FormSheet, Link, SecondAction, showAlert, TextField } from '../../ui'
import { useFormSheet } from '../../ui/forms/useFormSheet'
import { navigate, useSheet } from '../../ui/navigation'
import { registrarAjuste } from '../cajaService'

export interface AjusteDraft {
  monto?: number
  concepto: string
}
export const emptyAjuste: AjusteDraft = { concepto: '' }

interface AjusteSheetProps extends Pick<CajaAjuste, 'tipo'> {
  /** What was typed stays until it is saved, also when the sheet is closed meanwhile. */
  draft: AjusteDraft
  onChange: (draft: AjusteDraft) => void
  /** The cash that should be in the till. */
  efectivoEsperado: number
  onClosed: () => void
}

/** Records money that is put into the till or taken out by hand. */
export function AjusteSheet({ tipo, draft, onChange, efectivoEsperado, onClosed }: AjusteSheetProps) {
  const { monto, concepto } = draft
  const tiendaId = useWorkplace()?.tiendaId
  useStaysInStore()
  const handleSaveAdjustment = async () => {
    const isAboveZero = monto !== undefined && toCents(monto) > 0
    if (!isAboveZero || !concepto.trim()) {
      void showAlert(
        'Atención',
        isAboveZero ? 'Por favor ingresa un concepto o motivo.' : 'Por favor ingresa un monto válido.',
      )
      return false
    }
    if (tipo === 'egreso' && toCents(monto) > toCents(efectivoEsperado)) {
      const question = `En la caja debería haber ${formatMoney(efectivoEsperado)}. ¿Retirar ${formatMoney(monto)}?`
      if (!(await confirm('Retiras más de lo que hay', question, { action: 'Retirar' }))) return false
    }
    await registrarAjuste(tipo, monto, concepto, tiendaId)
    onChange(emptyAjuste)
    void showAlert('Éxito', `${tipo === 'ingreso' ? 'Ingreso' : 'Retiro'} de caja registrado.`)
  }
  const form = useFormSheet({
    sheet: useSheet(onClosed),
    state: 'ready',
    isComplete: true,
    isDirty: monto !== undefined || concepto !== '',
    save: handleSaveAdjustment,
    failure: 'No se pudo registrar el movimiento de caja.',
  })
  const openGastos = async () => {
    await form.close()
    navigate('Gastos')
  }
  return (
    <FormSheet
      form={form}
      icon={tipo === 'ingreso' ? 'cash-plus' : 'cash-minus'}
      title={tipo === 'ingreso' ? 'Ingresar Dinero a Caja' : 'Retirar Dinero de Caja'}
      action="Registrar"
    >
      <AmountField
        label="Monto ($)"
        placeholder="Monto a registrar"
        value={monto}
        onChange={(monto) => onChange({ ...draft, monto })}
        autoFocus
      />
      <TextField
        label="Concepto / Motivo"
        placeholder={tipo === 'ingreso' ? 'Ej. Cambio inicial' : 'Ej. Cambio, depósito al banco'}
        value={concepto}
        onChangeText={(concepto) => onChange({ ...draft, concepto })}
      />
      {tipo === 'egreso' && (
        <Link label="¿Pagas luz, renta u otro gasto? Regístralo en Gastos" onPress={openGastos} />
      )}
      <SecondAction label="Cancelar" onPress={form.close} disabled={form.isSaving} />
    </FormSheet>
  )
}
