const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)
// SQLite and the barcode decoder of the browser are WebAssembly files.
config.resolver.assetExts.push('wasm')
// Metro keeps built files, and these settings are written into them: others need files of their own.
config.cacheVersion = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .sort(),
)

module.exports = config
