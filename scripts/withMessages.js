const { withAndroidManifest } = require('expo/config-plugins')

const intent = {
  action: [{ $: { 'android:name': 'android.intent.action.SENDTO' } }],
  data: [{ $: { 'android:scheme': 'smsto' } }],
}

/** Android hides other apps. Where that for messages can't be seen, a ticket by SMS would lead into the Play Store. */
module.exports = function withMessages(config) {
  return withAndroidManifest(config, (mod) => {
    const { manifest } = mod.modResults
    manifest.queries ??= [{}]
    const [queries] = manifest.queries
    queries.intent = [...(queries.intent ?? []), intent]
    return mod
  })
}
