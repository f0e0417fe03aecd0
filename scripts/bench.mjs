// Measures the database, the import and the synchronisation against the least that the same work can take.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { prepare, root, stop } from './prepare.mjs'

prepare()
const { findBrowser, installBrowser } = await import('./browser.mjs')
const browser = findBrowser() ?? installBrowser()
if (!browser) stop('No browser to measure in. Install Chromium, or name one in QUIMBO_BROWSER.')

const scratch = mkdtempSync(join(tmpdir(), 'quimbo-bench-'))
const app = join(scratch, 'app')
const expo = [join(root, 'node_modules/expo/bin/cli'), 'export', '--platform', 'web', '--output-dir', app]
const build = spawnSync(process.execPath, expo, {
  cwd: root,
  env: {
    ...process.env,
    EXPO_OFFLINE: '1',
    EXPO_OVERRIDE_METRO_CONFIG: fileURLToPath(import.meta.resolve('../bench/metro.config.js')),
  },
})
if (build.status !== 0) stop(`The page could not be built.\n${build.stdout}${build.stderr}`)

await import('tsx')
const { default: main } = await import('../bench/main.ts')
await main.bench(browser, app, join(scratch, 'profile'))
rmSync(scratch, { recursive: true, force: true })
process.exit()
