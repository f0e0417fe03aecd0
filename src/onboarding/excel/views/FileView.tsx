import { pickFile } from '../../../device/pickFile'
import { Empty, MainAction, showAlert, space, Text } from '../../../ui'
import { useExcelImporter } from '../useExcelImporter'

export interface FileViewProps {
  title: string
  text: string
  /** On the button that chooses the file. */
  choose: string
  hint?: string
}

export function FileView({ title, text, choose, hint }: FileViewProps) {
  const handleFileUpload = useExcelImporter((importer) => importer.handleFileUpload)
  const chooseFile = async () => {
    try {
      const file = await pickFile('spreadsheet')
      if (file) await handleFileUpload(file.uri)
    } catch (error) {
      console.error('[import] choosing a file:', error)
      showAlert('Error', 'No se pudo seleccionar el archivo')
    }
  }
  return (
    <Empty icon="file-excel-outline" title={title} text={text}>
      <MainAction label={choose} icon="upload" onPress={chooseFile} style={{ paddingHorizontal: space.xl }} />
      {hint && (
        <Text variant="bodySmall" color="textSecondary">
          {hint}
        </Text>
      )}
    </Empty>
  )
}
