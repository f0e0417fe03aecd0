import { StyleSheet, View } from 'react-native'
import { counted } from '../../../lib/text'
import { Card, Circle, space, Text } from '../../../ui'
import { useExcelImporter } from '../useExcelImporter'

const SHOWN = 5

export function CompleteView() {
  const { successCount, errors } = useExcelImporter((importer) => importer.importProgress)
  return (
    <View style={styles.page}>
      <Circle icon="check-circle-outline" color="success" size={96} />
      <View style={styles.words}>
        <Text variant="headlineSmall" color="success" role="heading" style={styles.centered}>
          ¡Importación completada!
        </Text>
        <Text color="textSecondary" style={styles.centered}>
          {`${successCount === 1 ? 'Se importó' : 'Se importaron'} ${counted(successCount, 'producto', 'productos')} exitosamente.`}
        </Text>
      </View>
      {errors.length > 0 && (
        <Card
          title={`${counted(errors.length, 'advertencia', 'advertencias')}:`}
          icon="alert"
          iconColor="orangeWarning"
          padded
          style={styles.warnings}
        >
          <View style={styles.list}>
            {errors.slice(0, SHOWN).map((error) => (
              <Text key={error} variant="bodyMedium">
                {error}
              </Text>
            ))}
            {errors.length > SHOWN && (
              <Text variant="bodyMedium" color="textSecondary">{`...y ${errors.length - SHOWN} más`}</Text>
            )}
          </View>
        </Card>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.xl },
  words: { gap: space.s },
  centered: { textAlign: 'center' },
  warnings: { alignSelf: 'stretch' },
  list: { gap: space.s },
})
