const config = require('../metro.config')

// The app's bundle, with the page of the benchmark in place of the app.
config.resolver.resolveRequest = (context, name, platform) =>
  context.resolveRequest(context, name === './src/app/entry' ? './bench/page' : name, platform)

module.exports = config
