import { pickFile } from '../../device/pickFile'
import { explain } from '../../lib/problems'
import { navigate } from '../../ui/navigation'
import { showAlert } from '../../ui/windows/dialogs'
import { analyzeJsonFile } from './importFile'

/** Lets the user choose a file, and shows what it holds. */
export async function handleJsonImport(): Promise<void> {
  try {
    const file = await pickFile('json')
    if (file)
      navigate('ImportDataModal', { summary: await analyzeJsonFile(file.uri, file.name || 'archivo.json') })
  } catch (error) {
    console.warn('[import] choosing a file:', error)
    void showAlert('Error de Importación', explain(error, 'No se pudo seleccionar el archivo.'))
  }
}
