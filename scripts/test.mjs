// Everything that must hold before a change lands, or only what is named. Its last line counts what passed and what failed.
import { spawn } from 'node:child_process'
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { localApp, prepare, root, stop } from './prepare.mjs'

const checks = ['types', 'lint', 'imports', 'unused', 'rules', 'screens', 'android', 'phone', 'journeys']
const journeys = readdirSync(join(root, 'e2e')).flatMap((file) => file.match(/^(\w+)\.spec\.ts$/)?.[1] ?? [])
const names = process.argv.slice(2)
const unknown = names.find((name) => ![...checks, ...journeys].includes(name))
if (unknown) {
  stop(
    `There is no check "${unknown}". There are: ${checks.join(', ')}. Or one of the journeys: ${journeys.join(', ')}.`,
  )
}
const isWanted = (name) => names.length === 0 || names.includes(name)
/** The journeys to make; an empty list stands for all. */
const travelled = isWanted('journeys') ? [] : journeys.filter(isWanted)
const travels = isWanted('journeys') || travelled.length > 0

prepare()
const { findBrowser, installBrowser } = await import('./browser.mjs')
const browser = travels ? (findBrowser() ?? installBrowser()) : undefined
if (travels && !browser) stop('No browser to test with. Install Chromium, or name one in QUIMBO_BROWSER.')

const tools = {
  biome: 'node_modules/@biomejs/biome/bin/biome',
  expo: 'node_modules/expo/bin/cli',
  imports: 'scripts/imports.mjs',
  jest: 'node_modules/jest/bin/jest.js',
  knip: 'node_modules/knip/bin/knip.js',
  playwright: 'node_modules/@playwright/test/cli.js',
  tsc: 'node_modules/typescript/bin/tsc',
  tsx: 'node_modules/tsx/dist/cli.mjs',
}
/** A folder for this run alone, also for the apps that it builds: several runs can go on in the same project. */
const scratch = mkdtempSync(join(tmpdir(), 'quimbo-test-'))
process.on('exit', () => rmSync(scratch, { recursive: true, force: true }))
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(1))
const sum = { passed: 0, failed: 0 }

/** Runs a tool, and gives whether it succeeded. Its output is printed at once with `show`, otherwise only if it fails. */
const run = (tool, args, { cwd = root, env = {}, show = false } = {}) =>
  new Promise((resolve) => {
    const output = []
    const child = spawn(process.execPath, [join(root, tools[tool]), ...args], {
      cwd,
      env: { ...process.env, ...localApp, ...env },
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
  return passed
}

const readReport = (name) => {
  try {
    return JSON.parse(readFileSync(join(scratch, name), 'utf8'))
  } catch {
    return {}
  }
}

async function rulesAndScreens(projects) {
  const args = ['--silent', '--json', `--outputFile=${join(scratch, 'jest.json')}`]
  const content = await run('jest', [...args, '--selectProjects', ...projects], { show: true })
  const report = readReport('jest.json')
  const failed = (report.numFailedTests ?? 0) + (report.numRuntimeErrorTestSuites ?? 0)
  const name = projects.join(' and ')
  count(name[0].toUpperCase() + name.slice(1), report.numPassedTests ?? 0, Math.max(failed, Number(!content)))
}

const bundle = (name, platform, folder = platform, args = [], env = {}) =>
  check(name, 'expo', ['export', '--platform', platform, '--output-dir', join(scratch, folder), ...args], {
    env,
  })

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

/** Builds the Android app's script, and opens all its pages in the faked phone. */
async function phone() {
  const env = { EXPO_OVERRIDE_METRO_CONFIG: join(root, 'phone/metro.config.js') }
  if (!(await bundle('Bundle for the faked phone', 'android', 'phone', ['--no-bytecode'], env))) return
  const scripts = join(scratch, 'phone/_expo/static/js/android')
  await check('All pages of the Android app', 'tsx', [
    'phone/tour.ts',
    join(scripts, readdirSync(scripts)[0]),
  ])
}

async function travel() {
  if (!(await bundle('Bundle for the browser', 'web'))) return
  // With the pictures of what failed. Playwright empties the folder when it starts.
  const results = join(root, 'test-results', basename(scratch))
  const files = travelled.map((name) => `e2e/${name}.spec.ts`)
  const content = await run('playwright', ['test', `--output=${results}`, ...files], {
    show: true,
    env: {
      QUIMBO_BROWSER: browser,
      QUIMBO_APP: join(scratch, 'web'),
      PLAYWRIGHT_JSON_OUTPUT_NAME: join(scratch, 'journeys.json'),
    },
  })
  if (content) rmSync(results, { recursive: true, force: true })
  const { expected = 0, flaky = 0, unexpected = 0 } = readReport('journeys.json').stats ?? {}
  count('Journeys in a browser', expected + flaky, Math.max(unexpected, Number(!content)))
}

if (isWanted('types')) await check('Types', 'tsc', ['--noEmit'])
if (isWanted('lint')) await check('Lint and format', 'biome', ['ci', '--error-on-warnings'])
if (isWanted('imports')) await check('Import directions', 'imports', [])
if (isWanted('unused')) await check('Unused code', 'knip', [])
const projects = ['rules', 'screens'].filter(isWanted)
if (projects.length) await rulesAndScreens(projects)
if (isWanted('android')) {
  await bundle('Bundle for Android', 'android')
  await androidProject()
}
if (isWanted('phone')) await phone()
if (travels) await travel()

console.log(`${sum.passed} passed, ${sum.failed} failed`)
process.exit(sum.failed ? 1 : 0)
