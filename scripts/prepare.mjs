// What `npm start` and `npm test` need before anything else. Runs on any Node with nothing installed yet.
import { spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Builds the app for the local cloud: without `.env.local`, or tests would fill a shop's own Firebase project. */
export const localApp = { EXPO_OFFLINE: '1', EXPO_NO_DOTENV: '1' }

/** Ends with one clear line that says what is wrong. */
export function stop(message) {
  console.error(`\n${message}`)
  process.exit(1)
}

function checkNode() {
  const { engines } = JSON.parse(readFileSync(`${root}package.json`, 'utf8'))
  const wanted = engines.node.replace('>=', '').split('.').map(Number)
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < wanted[0] || (major === wanted[0] && minor < wanted[1])) {
    stop(`Quimbo needs Node ${wanted.join('.')} or newer; this is ${process.versions.node}.`)
  }
}

const readPackages = (file) => JSON.parse(readFileSync(`${root}${file}`, 'utf8')).packages

/** Whether npm has installed what the project names, but for packages of other systems. */
function hasPackages() {
  if (!existsSync(`${root}node_modules/.package-lock.json`)) return false
  const installed = readPackages('node_modules/.package-lock.json')
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, { version, integrity, optional, devOptional }]) => {
      const found = installed[path]
      if (!path || (!found && (optional || devOptional))) return true
      return found?.version === version && found.integrity === integrity
    },
  )
}

function installPackages() {
  if (hasPackages()) return
  console.log('Installing packages…')
  const npm = (args, stdio) =>
    spawnSync('npm', args, { cwd: root, stdio, shell: process.platform === 'win32' }).status === 0
  // Without a network npm would try for hours, package by package. So it is asked for a single one first, past its cache.
  const cache = mkdtempSync(join(tmpdir(), 'quimbo-npm-'))
  const question = ['view', 'valibot', 'name', '--fetch-retries=1', '--fetch-retry-mintimeout=1000']
  const isReachable = npm([...question, `--cache=${cache}`], 'ignore')
  rmSync(cache, { recursive: true, force: true })

  const install = ['ci', '--no-audit', '--no-fund', '--loglevel=error']
  if (isReachable) {
    if (!npm(install, 'inherit')) stop('The packages could not be installed.')
  } else if (!npm([...install, '--offline'], 'ignore')) {
    stop('The packages could not be installed: the npm registry cannot be reached from here.')
  }
}

export function prepare() {
  checkNode()
  installPackages()
}

const answers = (port, host) =>
  new Promise((resolve) => {
    const socket = connect(port, host)
    socket.once('error', () => resolve(false))
    socket.once('connect', () => {
      socket.destroy()
      resolve(true)
    })
  })

/**
 * Whether no server answers on this port. Trying to listen there would tell less: two servers can share a port, one by IPv6.
 */
export const isFree = async (port) => !(await answers(port, '127.0.0.1')) && !(await answers(port, '::1'))
