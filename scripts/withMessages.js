const { withAndroidManifest } = require('expo/config-plugins')

const intent = {
  action: [{ $: { 'android:name': 'android.intent.action.SENDTO' } }],
  data: [{ $: { 'android:scheme': 'smsto' } }],
}

/**
 * Lets the app see the phone's app for messages, which Android hides otherwise: a ticket by SMS would lead to the Play Store.
 */
module.exports = function withMessages(config) {
  return withAndroidManifest(config, (mod) => {
    const { manifest } = mod.modResults
    manifest.queries ??= [{}]
    const [queries] = manifest.queries
    queries.intent = [...(queries.intent ?? []), intent]
    return mod
  })
}
