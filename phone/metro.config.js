const config = require('../metro.config')

// The app's bundle, with a handle for the test that walks through it.
config.resolver.resolveRequest = (context, name, platform) =>
  context.resolveRequest(context, name === './src/app/entry' ? './phone/entry' : name, platform)

module.exports = config
