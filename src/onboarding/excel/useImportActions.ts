import { useRef } from 'react'
import type { ScrollView } from 'react-native'
import { confirm, type IconName, isMotionReduced, useMistakes } from '../../ui'
import { useExcelImporter } from './useExcelImporter'

interface MainButton {
  label: string
  icon: IconName
}

/**
 * The buttons for `FootActions` that answer what the importer asks; none while it asks nothing. `page` is the `scrollRef` of
 * the page, `fields` for the `FormFieldsProvider` around its content. `names` is the button below the names of categories.
 */
export function useImportActions(names: MainButton) {
  const importer = useExcelImporter()
  const page = useRef<ScrollView>(null)
  // What must be answered is the first of its page.
  const showFirst = () => page.current?.scrollTo({ y: 0, animated: !isMotionReduced() })
  const { fields, refuse } = useMistakes(() =>
    importer.phase === 'duplicates' && !importer.stockAction
      ? [
          {
            field: 'stockAction',
            title: 'Falta elegir',
            message: 'Elige qué hacer con las piezas del archivo.',
          },
        ]
      : [],
  )

  async function confirmMapping() {
    const { columnMapping } = importer
    if (columnMapping.nombre != null && !importer.hasPrices() && !(await acceptsNoPrices())) return
    await importer.confirmMapping()
    if (useExcelImporter.getState().errorMessage) showFirst()
  }

  async function confirmDuplicates() {
    if (refuse()) showFirst()
    else await importer.confirmDuplicates()
  }

  const answers: Partial<Record<typeof importer.phase, MainButton & { onPress: () => Promise<void> }>> = {
    mapping: { label: 'Continuar', icon: 'arrow-right', onPress: confirmMapping },
    normalizing: { ...names, onPress: importer.confirmNormalization },
    duplicates: { label: 'Continuar', icon: 'arrow-right', onPress: confirmDuplicates },
    variants_suggestion: { label: 'Confirmar e Importar', icon: 'play', onPress: importer.confirmVariants },
  }
  const answer = (act: () => unknown) => async () => {
    // The other button may have been pressed, too.
    if (useExcelImporter.getState().phase === importer.phase) await act()
  }
  const main = importer.isAnalyzing ? undefined : answers[importer.phase]
  const actions = main && {
    main: { ...main, onPress: answer(main.onPress) },
    second: { label: 'Cancelar', onPress: answer(importer.reset) },
  }
  return { page, fields, actions }
}

const acceptsNoPrices = () =>
  confirm(
    'Sin precio de venta',
    'Con las columnas elegidas, ningún producto del archivo trae precio. Los que ya tienes conservan el suyo; los nuevos se venderían a $0.00.',
    { action: 'Importar así', cancel: 'Elegir columna', harmful: true },
  )
