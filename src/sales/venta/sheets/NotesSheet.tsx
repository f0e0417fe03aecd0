import { MainAction, Sheet, TextField } from '../../../ui'

interface NotesSheetProps {
  visible: boolean
  onClose: () => void
  comments: string
  onChange: (comments: string) => void
}

export const NotesSheet = ({ visible, onClose, comments, onChange }: NotesSheetProps) => (
  <Sheet
    visible={visible}
    onClose={onClose}
    icon="note-text-outline"
    title="Notas Adicionales"
    action={<MainAction label="Aceptar" onPress={onClose} />}
  >
    <TextField
      aria-label="Notas Adicionales"
      placeholder="Añade un comentario al ticket..."
      value={comments}
      onChangeText={onChange}
      multiline
      numberOfLines={4}
      autoFocus
    />
  </Sheet>
)
