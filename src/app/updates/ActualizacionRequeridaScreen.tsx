import { Linking, Platform, ScrollView, StatusBar, StyleSheet, View } from 'react-native'
import { restart } from '../../device/updates'
import {
  bold,
  type ColorName,
  capitals,
  Icon,
  MainAction,
  radius,
  Stall,
  space,
  Text,
  ThemeProvider,
  useTheme,
} from '../../ui'
import { CURRENT_VERSION } from './changelog'
import type { UpdateInfo } from './useVersionCheck'

/** A browser has the newest version as soon as it loads the page again. */
const isPage = Platform.OS === 'web'

interface ActualizacionRequeridaScreenProps {
  updateInfo: UpdateInfo | null
}

/** All that a script shows that is too old to work with today's data. */
export function ActualizacionRequeridaScreen(props: ActualizacionRequeridaScreenProps) {
  return (
    <ThemeProvider fixed="dark">
      <StatusBar barStyle="light-content" />
      <Page {...props} />
    </ThemeProvider>
  )
}

function Page({ updateInfo }: ActualizacionRequeridaScreenProps) {
  const { colors } = useTheme()
  const address = updateInfo?.androidDownloadUrl
  const download = async () => {
    if (!address) return
    await Linking.openURL(address).catch((error) => console.error('Error opening update URL:', error))
  }
  return (
    <ScrollView style={{ backgroundColor: colors.background }} contentContainerStyle={styles.page}>
      <View style={[styles.card, { backgroundColor: colors.card }]}>
        <Stall icon="cellphone-arrow-down" />
        <Text variant="headlineSmall" role="heading" style={styles.centered}>
          Actualización Obligatoria
        </Text>
        <Text color="textSecondary" style={styles.centered}>
          Estás utilizando una versión obsoleta de la aplicación. Para seguir gestionando tus ventas e
          inventario de forma segura, es necesario {isPage ? 'abrir' : 'instalar'} la última versión.
        </Text>
        <View style={[styles.versions, { backgroundColor: colors.background }]}>
          <Version label="Instalada" version={CURRENT_VERSION} />
          <Icon name="arrow-right" color="textSecondary" />
          <Version label="Requerida" version={updateInfo?.minRequiredVersion ?? '1.0.0'} color="danger" />
        </View>
        {isPage ? (
          <MainAction label="Recargar la Página" icon="refresh" onPress={restart} style={styles.action} />
        ) : (
          <MainAction label="Descargar e Instalar" icon="download" onPress={download} style={styles.action} />
        )}
        {updateInfo && (
          <Text variant="bodySmall" color="textSecondary">
            Última versión disponible: v{updateInfo.latestVersion}
          </Text>
        )}
      </View>
    </ScrollView>
  )
}

function Version({ label, version, color }: { label: string; version: string; color?: ColorName }) {
  return (
    <View style={styles.version}>
      <Text variant="labelSmall" color="textSecondary" style={[bold, capitals]}>
        {label}
      </Text>
      <Text variant="titleLarge" color={color}>
        v{version}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: space.l },
  card: {
    alignItems: 'center',
    gap: space.l,
    width: '100%',
    maxWidth: 440,
    padding: space.xl,
    borderRadius: radius.sheet,
  },
  centered: { textAlign: 'center' },
  versions: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'stretch',
    padding: space.l,
    borderRadius: radius.field,
  },
  version: { flex: 1, alignItems: 'center', gap: space.xs },
  action: { alignSelf: 'stretch' },
})
