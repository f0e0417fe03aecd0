// Measures the database, the import and the synchronisation against the least that the same work can take.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { localApp, prepare, root, stop } from './prepare.mjs'

const require = createRequire(import.meta.url)

prepare()
await import('tsx')
// Under Node the session has nowhere to keep its fields.
globalThis.window = { localStorage: { getItem: () => null, setItem() {} } }
const { bench, names } = require('../bench/main.ts')
const wanted = process.argv.slice(2)
const unknown = wanted.find((name) => !names.includes(name))
if (unknown) stop(`There is no subject "${unknown}". There are: ${names.join(', ')}.`)

const { findBrowser, installBrowser } = await import('./browser.mjs')
const browser = findBrowser() ?? installBrowser()
if (!browser) stop('No browser to measure in. Install Chromium, or name one in QUIMBO_BROWSER.')

const scratch = mkdtempSync(join(tmpdir(), 'quimbo-bench-'))
process.on('exit', () => rmSync(scratch, { recursive: true, force: true }))
const app = join(scratch, 'app')
const expo = [join(root, 'node_modules/expo/bin/cli'), 'export', '--platform', 'web', '--output-dir', app]
const build = spawnSync(process.execPath, expo, {
  cwd: root,
  env: {
    ...process.env,
    ...localApp,
    EXPO_OVERRIDE_METRO_CONFIG: require.resolve('../bench/metro.config.js'),
  },
})
if (build.status !== 0) stop(`The page could not be built.\n${build.stdout}${build.stderr}`)

await bench(browser, app, join(scratch, 'profile'), wanted)
process.exit()
