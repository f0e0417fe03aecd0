const { execFileSync } = require('node:child_process')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)
// SQLite and the barcode decoder of the browser are WebAssembly files.
config.resolver.assetExts.push('wasm')
// While somebody works on the app it has all icons, whichever he takes next.
if (process.env.NODE_ENV === 'production') {
  const font = execFileSync(process.execPath, [`${__dirname}/scripts/iconFont.mjs`], { encoding: 'utf8' })
  config.resolver.resolveRequest = (context, name, platform) =>
    name.endsWith('/Fonts/MaterialCommunityIcons.ttf')
      ? { type: 'assetFiles', filePaths: [font] }
      : context.resolveRequest(context, name, platform)
}
// Metro keeps built files, and these settings are written into them: others need files of their own.
config.cacheVersion = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .sort(),
)

module.exports = config
