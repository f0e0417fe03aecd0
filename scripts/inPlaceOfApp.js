/** The bundler's settings for a script that begins with another file than the app. */
module.exports = function inPlaceOfApp(entry) {
  const config = require('../metro.config')
  const { resolveRequest = (context, ...request) => context.resolveRequest(context, ...request) } =
    config.resolver
  config.resolver.resolveRequest = (context, name, platform) =>
    resolveRequest(context, name === './src/app/entry' ? entry : name, platform)
  return config
}
