import { spawn } from 'node:child_process'
import { isFree, prepare, root, stop } from './prepare.mjs'

const appPort = Number(process.env.QUIMBO_PORT ?? 8081)
const cloudPort = Number(process.env.QUIMBO_CLOUD_PORT ?? 9199)

prepare()
for (const [port, setting] of [
  [appPort, 'QUIMBO_PORT'],
  [cloudPort, 'QUIMBO_CLOUD_PORT'],
]) {
  if (!(await isFree(port))) stop(`Port ${port} is taken. Free it, or set ${setting} to another one.`)
}

const children = []
function run(command, args, env = {}) {
  const child = spawn(process.execPath, [`${root}node_modules/${command}`, ...args], {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
  children.push(child)
  child.on('exit', (code) => {
    for (const other of children) other.kill()
    process.exit(code ?? 0)
  })
}
for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, () => {
    for (const child of children) child.kill(signal)
  })
}

run('tsx/dist/cli.mjs', ['cloud/main.ts', '--port', `${cloudPort}`])
run('expo/bin/cli', ['start', '--offline', '--port', `${appPort}`], {
  EXPO_PUBLIC_LOCAL_CLOUD_PORT: `${cloudPort}`,
})

const address = `http://localhost:${appPort}`
for (;;) {
  const answer = await fetch(address).catch(() => undefined)
  if (answer?.ok) break
  await new Promise((resolve) => setTimeout(resolve, 500))
}
console.log(`\nQuimbo is ready: open ${address}\nIts mails arrive at http://localhost:${cloudPort}/mails\n`)
