import { execFileSync } from 'node:child_process'

interface Element {
  $: Record<string, string>
}

/** The Android manifest that a build would get. */
export function readManifest() {
  const expo = ['node_modules/expo/bin/cli', 'config', '--type', 'introspect', '--json']
  const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_DOTENV: '1' }
  const config = JSON.parse(execFileSync(process.execPath, expo, { env }).toString())
  const { manifest } = config._internal.modResults.android.manifest
  return manifest as { application: (Element & { activity: Element[] })[]; queries: unknown }
}

/** The changes after which Android leaves the app's window as it is. After any other it makes the window anew. */
export function changesThatLeaveTheWindow(manifest = readManifest()): string[] {
  const main = manifest.application[0]!.activity.find(({ $ }) => $['android:name'] === '.MainActivity')
  return main!.$['android:configChanges']!.split('|')
}
