import { applicationId, nativeApplicationVersion } from 'expo-application'
import { File } from 'expo-file-system'
import { ActivityAction, startActivityAsync } from 'expo-intent-launcher'

/** The version of the Android package; null in a browser. */
export const installedVersion = nativeApplicationVersion

const FLAG_GRANT_READ_URI_PERMISSION = 1

/** Hands a package to Android, which asks the user. */
export async function installPackage(address: string): Promise<void> {
  await startActivityAsync('android.intent.action.VIEW', {
    data: new File(address).contentUri,
    type: 'application/vnd.android.package-archive',
    flags: FLAG_GRANT_READ_URI_PERMISSION,
  })
}

/** Opens the page where the user allows this app to install packages. */
export async function openInstallSettings(): Promise<void> {
  await startActivityAsync(ActivityAction.MANAGE_UNKNOWN_APP_SOURCES, { data: `package:${applicationId}` })
}
