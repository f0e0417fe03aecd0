const { withAndroidManifest } = require('expo/config-plugins')

/** What changes when a scanner connects or falls asleep, with another language, and with another size of letters. */
const changes = ['navigation', 'locale', 'layoutDirection', 'fontScale']

/** Android makes the window anew after a change that the app doesn't name: a cart, or a half typed repair, is gone then. */
module.exports = function withSteadyWindow(config) {
  return withAndroidManifest(config, (mod) => {
    const { activity: activities } = mod.modResults.manifest.application[0]
    const { $: main } = activities.find(({ $ }) => $['android:name'] === '.MainActivity')
    const known = main['android:configChanges']?.split('|') ?? []
    main['android:configChanges'] = [...new Set([...known, ...changes])].join('|')
    return mod
  })
}
