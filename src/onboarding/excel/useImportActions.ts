import type { IconName } from '../../ui'
import { secondTap } from '../doubleTap'
import { useExcelImporter } from './useExcelImporter'

interface WayOn {
  label: string
  icon: IconName
}

/** The buttons that answer what the importer asks: for `FootActions`. Nothing while it asks nothing. */
export function useImportActions(names: WayOn) {
  const importer = useExcelImporter()
  const ways: Partial<Record<typeof importer.phase, WayOn & { onPress: () => Promise<void> }>> = {
    mapping: { label: 'Continuar', icon: 'arrow-right', onPress: importer.confirmMapping },
    normalizing: { ...names, onPress: importer.confirmNormalization },
    duplicates: { label: 'Continuar', icon: 'arrow-right', onPress: importer.confirmDuplicates },
    variants_suggestion: { label: 'Confirmar e Importar', icon: 'play', onPress: importer.confirmVariants },
  }
  const answer = (act: () => unknown) => async () => {
    await secondTap()
    // The other button may have been pressed, too.
    if (useExcelImporter.getState().phase === importer.phase) await act()
  }
  const main = importer.isAnalyzing ? undefined : ways[importer.phase]
  return (
    main && {
      main: { ...main, onPress: answer(main.onPress) },
      second: { label: 'Cancelar', onPress: answer(importer.reset) },
    }
  )
}
