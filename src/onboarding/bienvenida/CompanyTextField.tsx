import type { ComponentProps } from 'react'
import { Text, TextField } from '../../ui'
import type { CompanyField } from './saveBusiness'
import type { BienvenidaLogic } from './useBienvenidaLogic'

interface CompanyTextFieldProps extends ComponentProps<typeof TextField> {
  logic: BienvenidaLogic
  field: CompanyField
}

/** A text field for something about the company. */
export function CompanyTextField({ logic, field, required, ...props }: CompanyTextFieldProps) {
  return (
    <TextField
      required={required}
      link={
        !required && (
          <Text variant="bodySmall" color="textSecondary">
            (Opcional)
          </Text>
        )
      }
      value={logic.company[field]}
      error={logic.problems[field]}
      onChangeText={(text) => logic.setField(field, text)}
      {...props}
    />
  )
}
