import type { Abono } from '../../database/tables'
import { plainMoney } from '../../lib/money'
import { askToRemove, IconButton } from '../../ui'
import { removeAbono } from './planesService'

/** Deletes an instalment that was entered by mistake, after a question. For those who may edit sales. */
export const DeleteAbonoButton = ({ abono }: { abono: Abono }) => (
  <IconButton
    icon="trash-can-outline"
    color="danger"
    label={`Eliminar abono de ${plainMoney(abono.monto)}`}
    onPress={() =>
      askToRemove(
        {
          title: 'Eliminar Abono',
          question: '¿Estás seguro de que quieres eliminar este abono?',
          failure: 'No se pudo eliminar el abono.',
        },
        () => removeAbono(abono),
      )
    }
  />
)
