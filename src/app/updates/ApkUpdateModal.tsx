import { ScrollView, StyleSheet, View } from 'react-native'
import { DialogWindow, MainAction, Notice, Progress, radius, SecondAction, space, Text } from '../../ui'
import { useApkUpdater } from './useApkUpdater'

/** Offers a newer Android package, over any screen. Shows nothing as long as there is none. */
export function ApkUpdateModal() {
  const updater = useApkUpdater()
  const { status, progress, latestVersion, releaseNotes, isMandatory, errorMessage } = updater
  if (status === 'idle') return null
  const isReady = status === 'ready'
  const isDownloading = status === 'downloading'
  const percent = `${Math.round(progress * 100)}%`
  return (
    <DialogWindow
      title={isReady ? '¡Actualización lista!' : 'Nueva actualización disponible'}
      onClose={updater.dismissUpdate}
    >
      <Text color="textSecondary" style={styles.version}>
        Versión {latestVersion}
      </Text>
      {status === 'available' && releaseNotes && (
        <ScrollView style={styles.notes} keyboardShouldPersistTaps="handled">
          <Text>{releaseNotes}</Text>
        </ScrollView>
      )}
      {isDownloading && (
        <View style={styles.progress}>
          <Text variant="labelMedium">Descargando... {percent}</Text>
          <Progress value={progress} label="Descarga" />
        </View>
      )}
      {errorMessage && (
        <View style={styles.part}>
          <Notice color="danger">{errorMessage}</Notice>
        </View>
      )}
      <View style={styles.buttons}>
        {status === 'available' && !isMandatory && (
          <SecondAction label="Más tarde" onPress={updater.dismissUpdate} style={styles.button} />
        )}
        <MainAction
          label={isReady ? 'Instalar Ahora' : 'Descargar'}
          onPress={isReady ? updater.installUpdate : updater.downloadUpdate}
          busy={isDownloading}
          style={styles.button}
        />
      </View>
    </DialogWindow>
  )
}

const styles = StyleSheet.create({
  version: { marginTop: space.xs },
  notes: { flexGrow: 0, marginTop: space.l },
  part: { marginTop: space.l },
  progress: { gap: space.s, marginTop: space.l },
  buttons: { flexDirection: 'row', gap: space.m, marginTop: space.xl },
  button: { flex: 1, minHeight: 48, borderRadius: radius.field },
})
