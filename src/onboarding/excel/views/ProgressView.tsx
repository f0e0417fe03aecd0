import { StyleSheet, View } from 'react-native'
import { Loading, Progress, space, Text } from '../../../ui'
import type { Phase } from '../importState'
import { useExcelImporter } from '../useExcelImporter'

const titles: Partial<Record<Phase, string>> = {
  idle: 'Leyendo archivo...',
  resolving: 'Creando categorías...',
  importing: 'Importando productos...',
}

/** While the file is read, compared or imported. */
export function ProgressView() {
  const { phase, isAnalyzing, importProgress } = useExcelImporter()
  const { current, total, currentItem } = importProgress
  const title = titles[phase] ?? 'Analizando productos...'
  return (
    <View style={styles.page}>
      <View>
        <Loading text={title} />
      </View>
      {phase === 'importing' && (
        <Text variant="headlineSmall" color="primary">{`${current} de ${total}`}</Text>
      )}
      {/* How long the reading of a file takes can't be told before it ends. */}
      {phase !== 'idle' && (
        <>
          <Progress value={current / Math.max(total, 1)} label={title} />
          <Text variant="bodyMedium" color="textSecondary" style={styles.centered}>
            {isAnalyzing
              ? 'Procesando y buscando coincidencias. Esto puede tomar unos segundos...'
              : currentItem}
          </Text>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.l },
  centered: { maxWidth: 320, textAlign: 'center' },
})
