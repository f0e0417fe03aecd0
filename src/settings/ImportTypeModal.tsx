import { Card, Row, SecondAction, Sheet } from '../ui'
import { SettingsItem } from './SettingsItem'
import type { ImportType } from './settingsPages'
import { useImportDataLogic } from './useImportDataLogic'

/** Opens the chooser, and shows when a file is being read. */
export function ImportDataItem({ types }: { types: readonly ImportType[] }) {
  const logic = useImportDataLogic()
  return (
    <>
      <SettingsItem
        icon="database-import-outline"
        title="Importar Datos"
        busy={logic.isImporting}
        onPress={logic.handleImportData}
      />
      <ImportTypeModal
        types={types}
        visible={logic.showImportModal}
        onClose={logic.handleCloseModal}
        onClosed={logic.handleClosed}
        onSelect={logic.handleSelect}
      />
    </>
  )
}

interface ImportTypeModalProps {
  types: readonly ImportType[]
  visible: boolean
  onClose: () => void
  onClosed: () => void
  onSelect: (type: ImportType) => void
}

const ImportTypeModal = ({ types, onSelect, ...sheet }: ImportTypeModalProps) => (
  <Sheet
    {...sheet}
    icon="database-import-outline"
    title="Importar Datos"
    subtitle="Selecciona el tipo de importación"
    action={<SecondAction label="Cancelar" onPress={sheet.onClose} />}
  >
    {types.map((type) => (
      <Card key={type.title}>
        <Row
          icon={type.icon}
          title={type.title}
          subtitle={type.text}
          chevron
          onPress={() => onSelect(type)}
        />
      </Card>
    ))}
  </Sheet>
)
