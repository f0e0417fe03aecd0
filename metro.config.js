const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)
// SQLite and the barcode decoder of the browser are WebAssembly files.
config.resolver.assetExts.push('wasm')

module.exports = config
