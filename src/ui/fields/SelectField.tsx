import { type Ref, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { IconName } from '../parts/Icon'
import { Sheet } from '../windows/Sheet'
import { FieldBox } from './FieldBox'
import { type Option, Options } from './Options'
import { FieldLabel, FieldMessage, useSpokenState } from './TextField'

interface SelectFieldProps<Value> {
  label: string
  required?: boolean
  hint?: string
  error?: string | null
  icon?: IconName
  placeholder?: string
  options: readonly Option<Value>[]
  value?: Value | null
  onChange: (value: Value) => void
  disabled?: boolean
  ref?: Ref<View>
}

/** A field whose value is chosen from a list, which opens in a sheet. */
export function SelectField<Value>(props: SelectFieldProps<Value>) {
  const {
    label,
    required,
    hint,
    error,
    icon,
    placeholder = 'Seleccionar',
    options,
    value,
    onChange,
    disabled,
    ref,
  } = props
  const [isOpen, setOpen] = useState(false)
  const { spoken, messageId } = useSpokenState({ required, hint, error })
  const chosen = options.find((option) => option.value === value)
  return (
    <View style={styles.field}>
      <FieldLabel label={label} required={required} />
      <FieldBox
        ref={ref}
        label={label}
        icon={icon}
        text={chosen?.label}
        placeholder={placeholder}
        isOpen={isOpen}
        onPress={() => setOpen(true)}
        hasError={!!error}
        spoken={spoken}
        disabled={disabled}
      />
      <FieldMessage id={messageId} hint={hint} error={error} />
      <Sheet visible={isOpen} onClose={() => setOpen(false)} title={label} scroll={false}>
        <Options
          options={options}
          value={value}
          onSelect={(chosen) => {
            setOpen(false)
            onChange(chosen)
          }}
        />
      </Sheet>
    </View>
  )
}

const styles = StyleSheet.create({ field: { gap: 6 } })
