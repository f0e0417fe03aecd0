const { existsSync } = require('node:fs')
const { version } = require('./package.json')

module.exports = {
  name: 'Quimbo',
  slug: 'quimbo',
  scheme: 'quimbo',
  version,
  runtimeVersion: version,
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  platforms: ['android', 'web'],
  android: {
    package: 'mx.quimbo.app',
    // Present only once a Firebase project is connected; the app builds without it.
    ...(existsSync(`${__dirname}/google-services.json`) && { googleServicesFile: './google-services.json' }),
  },
  web: { bundler: 'metro', output: 'single' },
  plugins: ['expo-sqlite'],
}
