import { type ComponentProps, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DatePickerModal, es, registerTranslation, TimePickerModal } from 'react-native-paper-dates'
import { formatDate, formatTime12h, withTimeOf } from '../../lib/dates'
import { space } from '../look/measures'
import { IconButton, SecondAction } from '../parts/buttons'
import { FieldBox } from './FieldBox'
import { FieldLabel, FieldMessage, useSpokenState } from './TextField'

registerTranslation('es', es)

interface DateFieldProps {
  label: string
  required?: boolean
  hint?: string
  error?: string | null
  /** Undefined until somebody picks a day. A new record then gets the time at which it is saved. */
  value: number | undefined
  /** Gets the picked day with the time of day of the old value, or with the present time if there was none. */
  onChange: (value: number) => void
  /** Shown while there is no value: "Hoy", "Sin Finalización". */
  placeholder?: string
  /** Shows a button that removes the date. */
  onClear?: () => void
  /** Lets people pick the time of day, too. */
  time?: boolean
  /** The first and the last day that can be picked. */
  from?: number
  to?: number
  disabled?: boolean
}

export function DateField(props: DateFieldProps) {
  const {
    label,
    required,
    hint,
    error,
    value,
    onChange,
    placeholder = 'Hoy',
    onClear,
    time,
    disabled,
  } = props
  const [open, setOpen] = useState<'day' | 'time'>()
  const { spoken, messageId } = useSpokenState({ required, hint, error })
  const moment = value ?? Date.now()
  const close = () => setOpen(undefined)
  const clear = onClear && value !== undefined && !disabled && (
    <IconButton icon="close" label={`Quitar ${label}`} color="textSecondary" onPress={onClear} />
  )
  return (
    <View style={styles.field}>
      <FieldLabel label={label} required={required} />
      {time && value !== undefined ? (
        <View role="group" aria-label={label} style={styles.row}>
          <Part
            icon="calendar"
            label={formatDate(value)}
            onPress={() => setOpen('day')}
            disabled={disabled}
          />
          <Part
            icon="clock-outline"
            label={formatTime12h(value)}
            onPress={() => setOpen('time')}
            disabled={disabled}
          />
          {clear}
        </View>
      ) : (
        <View style={styles.row}>
          <View style={styles.half}>
            <FieldBox
              label={label}
              icon="calendar"
              text={value === undefined ? undefined : formatDate(value)}
              placeholder={placeholder}
              isOpen={open === 'day'}
              onPress={() => setOpen('day')}
              hasError={!!error}
              spoken={spoken}
              disabled={disabled}
            />
          </View>
          {clear}
        </View>
      )}
      <FieldMessage id={messageId} hint={hint} error={error} />
      {open === 'day' && (
        <DayPicker moment={moment} from={props.from} to={props.to} onChange={onChange} onClose={close} />
      )}
      {open === 'time' && <TimePicker moment={moment} onChange={onChange} onClose={close} />}
    </View>
  )
}

interface DayPickerProps {
  moment: number
  /** The first and the last day that can be picked. */
  from?: number
  to?: number
  /** Gets the day with the time of `moment`. */
  onChange: (value: number) => void
  onClose: () => void
}

/** A calendar over the page, as long as it is drawn. */
export const DayPicker = ({ moment, from, to, onChange, onClose }: DayPickerProps) => (
  <DatePickerModal
    visible
    mode="single"
    locale="es"
    // A day outside of the range would open a month without a day to pick.
    date={new Date(Math.min(Math.max(moment, from ?? moment), to ?? Infinity))}
    validRange={{ startDate: toDate(from), endDate: toDate(to) }}
    startWeekOnMonday
    saveLabel="Aceptar"
    uppercase={false}
    onDismiss={onClose}
    onConfirm={({ date }) => {
      onClose()
      if (date) onChange(withTimeOf(date, moment))
    }}
  />
)

/** A clock over the page, as long as it is drawn. Gives the day of `moment` at the chosen time. */
export const TimePicker = ({
  moment,
  onChange,
  onClose,
}: Pick<DayPickerProps, 'moment' | 'onChange' | 'onClose'>) => (
  <TimePickerModal
    visible
    locale="es"
    label="Seleccionar hora"
    cancelLabel="Cancelar"
    confirmLabel="Aceptar"
    use24HourClock={false}
    hours={new Date(moment).getHours()}
    minutes={new Date(moment).getMinutes()}
    onDismiss={onClose}
    onConfirm={({ hours, minutes }) => {
      onClose()
      onChange(new Date(moment).setHours(hours, minutes, 0, 0))
    }}
  />
)

const toDate = (moment: number | undefined) => (moment === undefined ? undefined : new Date(moment))

const Part = (
  button: Pick<ComponentProps<typeof SecondAction>, 'icon' | 'label' | 'onPress' | 'disabled'>,
) => <SecondAction {...button} color="primary" style={styles.half} />

const styles = StyleSheet.create({
  field: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  half: { flex: 1 },
})
