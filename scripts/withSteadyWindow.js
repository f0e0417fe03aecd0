const { withAndroidManifest } = require('expo/config-plugins')

/** The settings that change when a scanner connects or falls asleep, and with the phone's language and size of letters. */
const changes = ['navigation', 'locale', 'layoutDirection', 'fontScale']

/**
 * Names changes after which Android must keep the app's window. After others it makes a new one, without the cart that was
 * open.
 */
module.exports = function withSteadyWindow(config) {
  return withAndroidManifest(config, (mod) => {
    const { activity: activities } = mod.modResults.manifest.application[0]
    const { $: main } = activities.find(({ $ }) => $['android:name'] === '.MainActivity')
    const known = main['android:configChanges']?.split('|') ?? []
    main['android:configChanges'] = [...new Set([...known, ...changes])].join('|')
    return mod
  })
}
