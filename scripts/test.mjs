// Everything that must hold before a change lands. Its last line counts what passed and what failed.
import { spawn } from 'node:child_process'
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { localApp, prepare, root, stop } from './prepare.mjs'

prepare()
const { findBrowser, installBrowser } = await import('./browser.mjs')
const browser = findBrowser() ?? installBrowser()
if (!browser) stop('No browser to test with. Install Chromium, or name one in QUIMBO_BROWSER.')

const tools = {
  biome: 'node_modules/@biomejs/biome/bin/biome',
  expo: 'node_modules/expo/bin/cli',
  imports: 'scripts/imports.mjs',
  jest: 'node_modules/jest/bin/jest.js',
  knip: 'node_modules/knip/bin/knip.js',
  playwright: 'node_modules/@playwright/test/cli.js',
  tsc: 'node_modules/typescript/bin/tsc',
}
const scratch = mkdtempSync(join(tmpdir(), 'quimbo-test-'))
const sum = { passed: 0, failed: 0 }

/** Runs one tool and tells whether it was content. What it printed is shown at once, or only if it wasn't. */
const run = (tool, args, { cwd = root, env = {}, show = false } = {}) =>
  new Promise((resolve) => {
    const output = []
    const child = spawn(process.execPath, [join(root, tools[tool]), ...args], {
      cwd,
      env: { ...process.env, ...localApp, QUIMBO_BROWSER: browser, ...env },
      stdio: ['ignore', show ? 'inherit' : 'pipe', show ? 'inherit' : 'pipe'],
    })
    child.stdout?.on('data', (data) => output.push(data))
    child.stderr?.on('data', (data) => output.push(data))
    child.on('close', (code) => {
      if (code !== 0) process.stdout.write(Buffer.concat(output))
      resolve(code === 0)
    })
  })

function count(name, passed, failed) {
  sum.passed += passed
  sum.failed += failed
  console.log(`${failed ? '✗' : '✓'} ${name}`)
}

async function check(name, tool, args, options) {
  const passed = await run(tool, args, options)
  count(name, Number(passed), Number(!passed))
}

const readReport = (name) => {
  try {
    return JSON.parse(readFileSync(join(scratch, name), 'utf8'))
  } catch {
    return {}
  }
}

async function rulesAndScreens() {
  const args = ['--silent', '--json', `--outputFile=${join(scratch, 'jest.json')}`]
  const content = await run('jest', args, { show: true })
  const report = readReport('jest.json')
  const failed = (report.numFailedTests ?? 0) + (report.numRuntimeErrorTestSuites ?? 0)
  count('Rules and screens', report.numPassedTests ?? 0, Math.max(failed, Number(!content)))
}

async function journeys() {
  const env = { PLAYWRIGHT_JSON_OUTPUT_NAME: join(scratch, 'journeys.json') }
  const content = await run('playwright', ['test'], { show: true, env })
  const { expected = 0, flaky = 0, unexpected = 0 } = readReport('journeys.json').stats ?? {}
  count('Journeys in a browser', expected + flaky, Math.max(unexpected, Number(!content)))
}

/** Generates the Android project from a copy: a developer's own `android` folder stays as it is. */
async function androidProject() {
  const cwd = join(scratch, 'project')
  const own = ['.expo', '.git', '.local-cloud', 'android', 'dist', 'node_modules'].map((name) =>
    join(root, name),
  )
  cpSync(root, cwd, { recursive: true, filter: (file) => !own.includes(file) })
  symlinkSync(join(root, 'node_modules'), join(cwd, 'node_modules'))
  await check('Android project', 'expo', ['prebuild', '--platform', 'android', '--no-install'], { cwd })
}

await check('Types', 'tsc', ['--noEmit'])
await check('Lint and format', 'biome', ['ci', '--error-on-warnings'])
await check('Import directions', 'imports', [])
await check('Unused code', 'knip', [])
await rulesAndScreens()
await check('Bundle for Android', 'expo', ['export', '--platform', 'android', '--output-dir', 'dist/android'])
await androidProject()
await check('Bundle for the browser', 'expo', ['export', '--platform', 'web', '--output-dir', 'dist/web'])
await journeys()

rmSync(scratch, { recursive: true, force: true })
console.log(`${sum.passed} passed, ${sum.failed} failed`)
process.exit(sum.failed ? 1 : 0)
