const { mkdirSync, writeFileSync } = require('node:fs')
const { join } = require('node:path')
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins')

const domains = ['root', 'file', 'database', 'sharedpref', 'external']
const exclude = [...domains, ...domains.slice(0, 4).map((domain) => `device_${domain}`)]
  .map((domain) => `    <exclude domain="${domain}" path="." />`)
  .join('\n')
const rules = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
  <cloud-backup>
${exclude}
  </cloud-backup>
  <device-transfer>
${exclude}
  </device-transfer>
</data-extraction-rules>
`

/**
 * Nothing goes into the user's backup or to his next phone: restored there, the app would send old changes again and be
 * signed in. The records come from the cloud. `allowBackup` alone doesn't hold back a transfer from Android 12 on.
 */
module.exports = function withoutBackup(config) {
  const withRules = withDangerousMod(config, [
    'android',
    (mod) => {
      const folder = join(mod.modRequest.platformProjectRoot, 'app/src/main/res/xml')
      mkdirSync(folder, { recursive: true })
      writeFileSync(join(folder, 'data_extraction_rules.xml'), rules)
      return mod
    },
  ])
  return withAndroidManifest(withRules, (mod) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(mod.modResults)
    application.$['android:dataExtractionRules'] = '@xml/data_extraction_rules'
    return mod
  })
}
