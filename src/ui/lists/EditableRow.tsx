import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from '../look/measures'
import { IconButton } from '../parts/buttons'
import { Row } from './Row'

interface EditableRowProps
  extends Pick<ComponentProps<typeof Row>, 'title' | 'subtitle' | 'icon' | 'left' | 'large' | 'below'> {
  /** Without it the user may not change the record. */
  onEdit?: () => void
  onDelete?: () => void
  /** Shows the buttons disabled: nobody may change this record. */
  locked?: boolean
}

/** A record with a pencil and a trash can. */
export function EditableRow({ onEdit, onDelete, locked, ...row }: EditableRowProps) {
  return (
    <Row
      {...row}
      right={
        <View style={[styles.buttons, row.large && styles.large]}>
          {onEdit && (
            <IconButton icon="pencil" label={`Editar ${row.title}`} onPress={onEdit} disabled={locked} />
          )}
          {onDelete && (
            <IconButton
              icon="delete"
              color="danger"
              label={`Eliminar ${row.title}`}
              onPress={onDelete}
              disabled={locked}
            />
          )}
        </View>
      }
    />
  )
}

const styles = StyleSheet.create({
  // The buttons have room around their icons.
  buttons: { flexDirection: 'row', marginRight: -12 },
  large: { gap: space.m, marginRight: 0 },
})
