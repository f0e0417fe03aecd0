import { spawn } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { isFree, prepare, root, stop } from './prepare.mjs'

function readPort(setting, otherwise) {
  const value = process.env[setting] || otherwise
  const port = Number(value)
  if (!Number.isInteger(port) || port < 1 || port > 65_535) {
    stop(`${setting} must be a port from 1 to 65535, not "${value}".`)
  }
  return { port, setting }
}

async function requireFree({ port, setting }) {
  if (!(await isFree(port))) stop(`Port ${port} is taken. Free it, or set ${setting} to another one.`)
}

/** Ends with a message where the folder can't be written to: the bundler and the cloud keep their files in the project. */
function requireWritable(folder) {
  try {
    accessSync(folder, constants.W_OK)
  } catch {
    stop(`Quimbo keeps its data in ${folder}, where it may not write.`)
  }
}

const app = readPort('QUIMBO_PORT', 8081)
const cloud = readPort('QUIMBO_CLOUD_PORT', 9199)
const address = `http://localhost:${app.port}`

for (const folder of [root, `${root}.local-cloud`, `${root}.expo`]) {
  if (existsSync(folder)) requireWritable(folder)
}
prepare()
for (const server of [app, cloud]) await requireFree(server)

/** The output of the servers while they start. It is printed only if they fail. */
const early = []
let isReady = false

const children = []
function run(server, command, args, env = {}) {
  const child = spawn(process.execPath, [`${root}node_modules/${command}`, ...args], {
    cwd: root,
    // Without a terminal of its own, the bundler shows no menu and no code for an app that can't run Quimbo.
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { FORCE_COLOR: process.stdout.isTTY ? '1' : '0', ...process.env, ...env },
  })
  children.push(child)
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (data) => (isReady ? process.stdout.write(data) : early.push(data)))
  }
  child.on('exit', (code) => end(code ?? 0, server))
}

let isEnding = false

/** Ends all servers and this script. `server` is given where one of them ended by itself. */
async function end(code, server) {
  if (isEnding) return
  isEnding = true
  for (const child of children) child.kill()
  if (!isReady) {
    // Somebody else may have started at the same moment.
    if (server) await requireFree(server)
    if (code) process.stdout.write(Buffer.concat(early))
  }
  process.exit(code)
}
for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, () => {
    early.length = 0
    for (const child of children) child.kill(signal)
  })
}

async function load(path) {
  for (;;) {
    const answer = await fetch(new URL(path, address)).catch(() => undefined)
    if (answer?.ok) return answer.text()
    if (answer) await end(1)
    await new Promise((resolve) => setTimeout(resolve, 200))
  }
}

/** Loads the page and all scripts that it names, so that the bundler has them ready when somebody opens it. */
async function bundle(path = '/', known = new Set()) {
  known.add(path)
  const text = await load(path)
  for (const [, script] of text.matchAll(/"(\/[^"\s]+\.bundle\?platform=web&[^"\s]+)"/g)) {
    const next = script.replaceAll('&amp;', '&')
    if (!known.has(next)) await bundle(next, known)
  }
}

console.log('Preparing Quimbo. The first time takes a minute, later ones a few seconds…')
run(cloud, 'tsx/dist/cli.mjs', ['cloud/main.ts', '--port', `${cloud.port}`])
run(app, 'expo/bin/cli', ['start', '--localhost', '--port', `${app.port}`], {
  EXPO_OFFLINE: '1',
  EXPO_PUBLIC_LOCAL_CLOUD_PORT: `${cloud.port}`,
})
await bundle()
isReady = true
console.log(`
Quimbo is ready.

  The app    ${address}
  Its mails  http://localhost:${cloud.port}/mails

Register with any address: the mail that confirms it arrives there. Ctrl+C ends both; your data stays.
`)
