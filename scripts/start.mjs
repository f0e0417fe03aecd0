import { spawn } from 'node:child_process'
import { isFree, prepare, root, stop } from './prepare.mjs'

const appPort = Number(process.env.QUIMBO_PORT ?? 8081)
const cloudPort = Number(process.env.QUIMBO_CLOUD_PORT ?? 9199)
const address = `http://localhost:${appPort}`

prepare()
for (const [port, setting] of [
  [appPort, 'QUIMBO_PORT'],
  [cloudPort, 'QUIMBO_CLOUD_PORT'],
]) {
  if (!(await isFree(port))) stop(`Port ${port} is taken. Free it, or set ${setting} to another one.`)
}

/** What the servers said while they started: of use only if that fails. */
const early = []
let isReady = false

const children = []
function run(command, args, env = {}) {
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
  child.on('exit', (code) => end(code ?? 0))
}

function end(code) {
  if (code && !isReady) process.stdout.write(Buffer.concat(early))
  for (const child of children) child.kill()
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
    if (answer) end(1)
    await new Promise((resolve) => setTimeout(resolve, 200))
  }
}

/** Has the page and every script bundled that it will ask for. */
async function bundle(path = '/', known = new Set()) {
  known.add(path)
  const text = await load(path)
  for (const [, script] of text.matchAll(/"(\/[^"\s]+\.bundle\?platform=web&[^"\s]+)"/g)) {
    const next = script.replaceAll('&amp;', '&')
    if (!known.has(next)) await bundle(next, known)
  }
}

console.log('Preparing Quimbo. The first time takes a minute, later ones a few seconds…')
run('tsx/dist/cli.mjs', ['cloud/main.ts', '--port', `${cloudPort}`])
run('expo/bin/cli', ['start', '--localhost', '--port', `${appPort}`], {
  EXPO_OFFLINE: '1',
  EXPO_PUBLIC_LOCAL_CLOUD_PORT: `${cloudPort}`,
})
await bundle()
isReady = true
console.log(`
Quimbo is ready.

  The app    ${address}
  Its mails  http://localhost:${cloudPort}/mails

Register with any address: the mail that confirms it arrives there. Ctrl+C ends both; your data stays.
`)
