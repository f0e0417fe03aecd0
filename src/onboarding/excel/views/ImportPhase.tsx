import type { ComponentProps } from 'react'
import { Failed, FormFieldsProvider } from '../../../ui'
import { useExcelImporter } from '../useExcelImporter'
import { CompleteView } from './CompleteView'
import { DuplicatesView } from './DuplicatesView'
import { FileView, type FileViewProps } from './FileView'
import { MappingView } from './MappingView'
import { NameGroupsView } from './NameGroupsView'
import { ProgressView } from './ProgressView'
import { VariantsView } from './VariantsView'

interface ImportPhaseProps {
  /** The texts of the first step, which the welcome wizard and the settings word differently. */
  file: FileViewProps
  mapping: string
  names: { title: string; text: string }
}

/** The current step of the import. Its buttons and `fields` come from `useImportActions`. */
export const ImportPhase = ({ fields, ...texts }: ImportPhaseProps & { fields: Fields }) => (
  <FormFieldsProvider value={fields}>
    <Phase {...texts} />
  </FormFieldsProvider>
)
type Fields = ComponentProps<typeof FormFieldsProvider>['value']

function Phase({ file, mapping, names }: ImportPhaseProps) {
  const { phase, isAnalyzing, errorMessage, reset } = useExcelImporter()
  if (isAnalyzing) return <ProgressView />
  switch (phase) {
    case 'idle':
      return <FileView {...file} />
    case 'mapping':
      return <MappingView text={mapping} />
    case 'normalizing':
      return <NameGroupsView {...names} />
    case 'duplicates':
      return <DuplicatesView />
    case 'variants_suggestion':
      return <VariantsView />
    case 'complete':
      return <CompleteView />
    case 'error':
      return (
        <Failed
          icon="file-alert-outline"
          title="Error en la importación"
          text={errorMessage ?? undefined}
          action={{ label: 'Intentar de nuevo', onPress: reset }}
        />
      )
    default:
      return <ProgressView />
  }
}
