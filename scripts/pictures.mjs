// Takes the pictures of the README anew, on a journey that other test runs make without taking any.
process.env.QUIMBO_PICTURES = 'docs'
process.argv.push('pictures')
await import('./test.mjs')
