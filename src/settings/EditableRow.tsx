import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { IconButton, Row } from '../ui'

interface EditableRowProps extends Pick<ComponentProps<typeof Row>, 'title' | 'subtitle' | 'icon' | 'left'> {
  onEdit: () => void
  onDelete: () => void
  /** Shown, but nobody may change it. */
  locked?: boolean
}

export function EditableRow({ onEdit, onDelete, locked, ...texts }: EditableRowProps) {
  return (
    <Row
      {...texts}
      right={
        <View style={styles.buttons}>
          <IconButton icon="pencil" label={`Editar ${texts.title}`} onPress={onEdit} disabled={locked} />
          <IconButton
            icon="delete"
            color="danger"
            label={`Eliminar ${texts.title}`}
            onPress={onDelete}
            disabled={locked}
          />
        </View>
      }
    />
  )
}

// The buttons bring their own room.
const styles = StyleSheet.create({ buttons: { flexDirection: 'row', marginRight: -12 } })
