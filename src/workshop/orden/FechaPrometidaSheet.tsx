import { type ComponentProps, useState } from 'react'
import { cloudNow } from '../../database/cloud/cloudTime'
import { formatDateTimeShort, withTimeOf } from '../../lib/dates'
import { attempt, MainAction, Notice, Sheet, useOnce } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { FechaPrometidaPicker } from '../recepcion/FechaPrometidaPicker'
import { modoOf } from '../recepcion/reciboForm'

interface FechaPrometidaSheetProps extends Pick<ComponentProps<typeof Sheet>, 'icon' | 'title' | 'subtitle'> {
  /** The label of the button that saves. */
  action: string
  /** The moment that is chosen when the sheet opens. */
  fecha: number
  /** Gets null where no moment is promised. The sheet closes afterwards. */
  save: (fechaPrometida: number | null) => Promise<unknown>
  /** What the user reads when `save` fails. */
  failure: string
  onClose: () => void
}

/** Asks when the customer may fetch his device: a day and hour, or none. Open as long as it is drawn. */
export function FechaPrometidaSheet(props: FechaPrometidaSheetProps) {
  const { action, save, failure, onClose, ...texts } = props
  const { sheet, close } = useSheet(onClose)
  const [modo, setModo] = useState(() => modoOf(props.fecha))
  // Stays while none is promised: another choice brings it back.
  const [fecha, setFecha] = useState(props.fecha)
  const promised = modo === 'sin_fecha' ? null : fecha
  const [saveOnce, isSaving] = useOnce(async () => {
    if (await attempt(failure, () => save(promised))) await close()
  })
  return (
    <Sheet
      {...sheet}
      {...texts}
      busy={isSaving}
      action={<MainAction icon="check" label={action} onPress={saveOnce} busy={isSaving} />}
    >
      <FechaPrometidaPicker
        modo={modo}
        fecha={promised}
        onModo={(next) => {
          setModo(next)
          if (next === 'hoy') setFecha(withTimeOf(new Date(cloudNow()), fecha))
        }}
        onFecha={setFecha}
      />
      {promised === null ? (
        <Notice color="textSecondary" icon="information-outline">
          La orden no tendrá fecha límite ni prioridad de urgencia.
        </Notice>
      ) : (
        <Notice color="success" icon="check-circle-outline">
          Nueva entrega: {formatDateTimeShort(promised)}
        </Notice>
      )}
    </Sheet>
  )
}
