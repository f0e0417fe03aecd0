import { execFileSync } from 'node:child_process'

it('keeps records and sign-in out of backups and off the next phone', () => {
  const expo = ['node_modules/expo/bin/cli', 'config', '--type', 'introspect', '--json']
  const config = JSON.parse(
    execFileSync(process.execPath, expo, {
      env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_DOTENV: '1' },
    }).toString(),
  )
  const [application] = config._internal.modResults.android.manifest.manifest.application
  expect(application.$).toMatchObject({
    'android:allowBackup': 'false',
    'android:dataExtractionRules': '@xml/data_extraction_rules',
  })
})
