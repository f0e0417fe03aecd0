import { Card, confirm, NumberField, Rows, SwitchRow, showAlert, TextField, useFormFields } from '../../../ui'
import { hasVariants, type ItemForm } from '../itemForm'
import type { ChangeForm } from '../useProductoLogic'
import { Beside } from './Beside'

/** Explains the number of pieces of new goods that are being bought. */
export const BOUGHT_PIECES = 'Las piezas que compras.'

interface StockFieldsProps {
  form: ItemForm
  change: ChangeForm
  readOnly: boolean
  /** The minimum that holds while none is typed. */
  inheritedMinimum: number
  /** The product is being bought: its pieces go into the purchase. */
  isPurchase: boolean
  /** It was unlimited when it was opened: then its switch stays, or its variants could never be counted again. */
  wasUnlimited: boolean
}

/** How many there are of a product in the active store, and from when on it runs low. */
export function StockFields(props: StockFieldsProps) {
  const { form, change, readOnly, inheritedMinimum, isPurchase, wasUnlimited } = props
  const { isStockIlimitado, useStockMinimo, stock, stockMinimo } = form
  const isParent = hasVariants(form)
  const toggleUnlimited = async (isOn: boolean) => {
    if (!isOn) {
      return change(({ variants }) => ({
        isStockIlimitado: false,
        variants: variants.map((entry) => ({ ...entry, isStockIlimitado: false })),
      }))
    }
    const isSure = await confirm(
      'Stock Ilimitado',
      'Al habilitar el stock ilimitado, el stock actual y el stock mínimo se limpiarán y no se dará seguimiento a las cantidades.',
      { action: 'Aceptar' },
    )
    // What was counted goes with the save, not with a slip of the finger.
    if (isSure) change({ isStockIlimitado: true })
  }
  const toggleMinimum = (isOn: boolean) => {
    change({ useStockMinimo: isOn })
    if (isOn) return
    void showAlert(
      'Stock Mínimo Desactivado',
      'Al desactivar el stock mínimo, este producto ya no se mostrará en el informe de reabastecimiento ni recibirás notificaciones de bajo stock.',
    )
  }
  const at = useFormFields()
  const number = { pieces: true, editable: !readOnly }
  return (
    <>
      {!isParent && (
        <Beside>
          {isStockIlimitado ? (
            <TextField label="Stock" value="∞" editable={false} />
          ) : (
            <NumberField
              {...number}
              {...at('stock')}
              label={isPurchase ? 'Cantidad' : 'Stock'}
              hint={isPurchase ? BOUGHT_PIECES : undefined}
              value={stock}
              onChange={(stock) => change({ stock })}
            />
          )}
          {useStockMinimo && !isStockIlimitado && (
            <NumberField
              {...number}
              {...at('stockMinimo')}
              label="Stock Mínimo"
              value={stockMinimo}
              valueWhenEmpty={inheritedMinimum}
              onChange={(stockMinimo) => change({ stockMinimo })}
            />
          )}
        </Beside>
      )}
      {!readOnly && (
        <Card>
          <Rows inset={16}>
            {(!isParent || isStockIlimitado || wasUnlimited) && (
              <SwitchRow
                label="¿Usar stock ilimitado?"
                value={isStockIlimitado}
                onValueChange={toggleUnlimited}
              />
            )}
            {!isStockIlimitado && (
              <SwitchRow label="¿Usar stock mínimo?" value={useStockMinimo} onValueChange={toggleMinimum} />
            )}
          </Rows>
        </Card>
      )}
    </>
  )
}
