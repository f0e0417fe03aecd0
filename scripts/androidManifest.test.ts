import { execFileSync } from 'node:child_process'

const expo = ['node_modules/expo/bin/cli', 'config', '--type', 'introspect', '--json']
const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_DOTENV: '1' }
const config = JSON.parse(execFileSync(process.execPath, expo, { env }).toString())
const { manifest } = config._internal.modResults.android.manifest

it('keeps records and sign-in out of backups and off the next phone', () => {
  expect(manifest.application[0].$).toMatchObject({
    'android:allowBackup': 'false',
    'android:dataExtractionRules': '@xml/data_extraction_rules',
  })
})

it('sees the apps that messages to customers go through', () => {
  const seen = JSON.stringify(manifest.queries)
  for (const app of ['com.whatsapp', 'com.whatsapp.w4b', 'smsto']) expect(seen).toContain(`"${app}"`)
})
