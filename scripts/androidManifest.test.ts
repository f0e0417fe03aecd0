import { changesThatLeaveTheWindow, readManifest } from '../phone/manifest'

const manifest = readManifest()

it('keeps records and sign-in out of backups and off the next phone', () => {
  expect(manifest.application[0]!.$).toMatchObject({
    'android:allowBackup': 'false',
    'android:dataExtractionRules': '@xml/data_extraction_rules',
  })
})

it('sees the apps that messages to customers go through', () => {
  const seen = JSON.stringify(manifest.queries)
  for (const app of ['com.whatsapp', 'com.whatsapp.w4b', 'smsto']) expect(seen).toContain(`"${app}"`)
})

it('keeps its window, with all that is typed, when the phone gets another language or larger letters', () => {
  expect(changesThatLeaveTheWindow(manifest)).toEqual(
    expect.arrayContaining(['locale', 'layoutDirection', 'fontScale']),
  )
})
