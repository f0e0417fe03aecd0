import { StyleSheet } from 'react-native'
import { useLive } from '../../../database'
import { isAmount } from '../../../lib/amounts'
import { formatMoney } from '../../../lib/money'
import { useDatabaseSelectionStore } from '../../../session/business/useDatabaseSelectionStore'
import {
  AmountField,
  Card,
  MainAction,
  Row,
  Rows,
  SecondAction,
  Sheet,
  showAlert,
  Text,
  TextField,
} from '../../../ui'
import { queryManualEntries } from '../ventasQueries'

/** The typed text and price. The sale keeps them while the sheet is closed. */
export interface ManualEntry {
  nombre: string
  precio?: number
}

export const noEntry: ManualEntry = { nombre: '' }

interface ManualEntrySheetProps {
  visible: boolean
  onClose: () => void
  entry: ManualEntry
  onChange: (entry: ManualEntry) => void
  onAdd: (nombre: string, precio: number) => void
}

/** Charges something that is in no catalogue. */
export function ManualEntrySheet({ visible, onClose, entry, onChange, onAdd }: ManualEntrySheetProps) {
  const leave = () => {
    onChange(noEntry)
    onClose()
  }
  const add = () => {
    const nombre = entry.nombre.trim()
    if (!nombre) return showAlert('Error', 'Por favor ingresa un concepto o descripción.')
    if (!isAmount(entry.precio) || entry.precio === 0) {
      return showAlert('Error', 'Por favor ingresa un precio válido mayor a 0.')
    }
    onAdd(nombre, entry.precio)
    leave()
  }
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      icon="keyboard-outline"
      title="Entrada Manual"
      action={<MainAction label="Agregar al Carrito" onPress={add} />}
    >
      <TextField
        label="Concepto o Descripción"
        icon="pencil-outline"
        placeholder="Ej. Reparación de equipo, Ajuste..."
        value={entry.nombre}
        onChangeText={(nombre) => onChange({ ...entry, nombre })}
        autoFocus
      />
      <Suggestions text={entry.nombre} onSelect={onChange} />
      <AmountField
        label="Precio Cobrado"
        value={entry.precio}
        onChange={(precio) => onChange({ ...entry, precio })}
      />
      <SecondAction label="Cancelar" onPress={leave} />
    </Sheet>
  )
}

/** Suggestions that fit above the keyboard. */
const SHOWN = 4

/** Similar texts that were charged before, with their prices. */
function Suggestions({ text, onSelect }: { text: string; onSelect: (entry: ManualEntry) => void }) {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const { data = [] } = useLive(queryManualEntries(ownerId ?? ''))
  const sought = text.trim().toLowerCase()
  const fitting = data.filter(([nombre]) => {
    const known = nombre.toLowerCase()
    return sought && known !== sought && known.includes(sought)
  })
  if (!fitting.length) return null
  return (
    <Card>
      <Rows inset={16}>
        {fitting.slice(0, SHOWN).map(([nombre, precio]) => (
          <Row
            key={nombre}
            title={nombre}
            right={<Text style={styles.price}>{formatMoney(precio)}</Text>}
            onPress={() => onSelect({ nombre, precio: precio || undefined })}
          />
        ))}
      </Rows>
    </Card>
  )
}

const styles = StyleSheet.create({ price: { flexShrink: 0 } })
