const { existsSync } = require('node:fs')
const { version } = require('./package.json')
const withMessages = require('./scripts/withMessages')
const withSteadyWindow = require('./scripts/withSteadyWindow')
const withoutBackup = require('./scripts/withoutBackup')

// Script updates need both: what isn't signed with our own key is never taken.
const { QUIMBO_UPDATES_URL: updatesUrl, QUIMBO_UPDATES_CERTIFICATE: certificate } = process.env
if (updatesUrl && !certificate) throw new Error('QUIMBO_UPDATES_URL needs QUIMBO_UPDATES_CERTIFICATE')

const blue = '#0024ee'

module.exports = {
  name: 'Quimbo',
  slug: 'quimbo',
  scheme: 'quimbo',
  version,
  runtimeVersion: version,
  icon: './src/assets/icon.png',
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  platforms: ['android', 'web'],
  updates: updatesUrl
    ? {
        url: updatesUrl,
        checkAutomatically: 'NEVER',
        requestHeaders: { 'expo-channel-name': 'produccion' },
        codeSigningCertificate: certificate,
        codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
      }
    : { enabled: false },
  android: {
    package: 'mx.quimbo.app',
    // Android takes no package over a newer one: 2.0.1 is 2000001.
    versionCode: version.split('.').reduce((code, part) => 1000 * code + Number(part), 0),
    allowBackup: false,
    adaptiveIcon: { foregroundImage: './src/assets/adaptive-icon.png', backgroundColor: blue },
    // The app offers new packages itself. A build for Google Play must leave this out.
    permissions: ['android.permission.REQUEST_INSTALL_PACKAGES'],
    blockedPermissions: ['android.permission.RECORD_AUDIO', 'android.permission.SCHEDULE_EXACT_ALARM'],
    // Present only once a Firebase project is connected; the app builds without it.
    ...(existsSync(`${__dirname}/google-services.json`) && { googleServicesFile: './google-services.json' }),
  },
  web: { bundler: 'metro', output: 'single', lang: 'es', favicon: './src/assets/favicon.png' },
  plugins: [
    withoutBackup,
    withMessages,
    withSteadyWindow,
    'expo-sqlite',
    [
      'expo-splash-screen',
      { image: './src/assets/adaptive-icon.png', imageWidth: 200, backgroundColor: blue },
    ],
    ['expo-notifications', { icon: './src/assets/notification.png', color: blue, defaultChannel: 'default' }],
    ['expo-camera', { recordAudioAndroid: false }],
    // Lets the app ask whether they are installed.
    ['react-native-share', { android: ['com.whatsapp', 'com.whatsapp.w4b'] }],
  ],
}
