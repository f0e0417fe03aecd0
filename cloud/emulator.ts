import { spawn } from 'node:child_process'
import { existsSync, realpathSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { createServer } from 'node:net'
import { delimiter, join } from 'node:path'
import type { User } from './rules'
import type { Fields, Value } from './values'

/** Firestore's own emulator, if the Google Cloud CLI of this machine has it: it reads the rules as a Firebase project does. */
export function findEmulator(): string | undefined {
  const path: string = process.env.PATH ?? ''
  const cli = path
    .split(delimiter)
    .map((folder) => join(folder, 'gcloud'))
    .find(existsSync)
  const emulator =
    cli && join(realpathSync(cli), '../../platform/cloud-firestore-emulator/cloud_firestore_emulator')
  return emulator && existsSync(emulator) ? emulator : undefined
}

/** Stands for the time of the server in the fields to write. */
export const NOW: Value = {}

const DOCUMENTS = 'projects/demo-quimbo/databases/(default)/documents'

/** For tests. Each request tells whether the rules in the file allow it. */
export async function startEmulator(rules: string) {
  const port = await findPort()
  const options = ['--host=127.0.0.1', `--port=${port}`, `--rules=${rules}`]
  // A script starts the emulator. Both end together only as a process group.
  const emulator = spawn(findEmulator()!, ['start', ...options], { stdio: 'ignore', detached: true })
  const url = `http://127.0.0.1:${port}`
  while (!(await fetch(url).catch(() => undefined))) {
    if (emulator.exitCode !== null) throw new Error('The emulator ended')
    await new Promise((resolve) => setTimeout(resolve, 100))
  }

  async function ask(user: User, path: string, body?: object) {
    const answer = await fetch(`${url}/v1/${DOCUMENTS}${path}`, {
      method: body ? 'POST' : 'GET',
      headers: user ? { Authorization: `Bearer ${tokenOf(user)}` } : {},
      body: body && JSON.stringify(body),
    })
    await answer.text()
    return answer.ok || answer.status === 404
  }
  return {
    get: (user: User, path: string) => ask(user, `/${path}`),
    list(user: User, collection: string, equal: Fields) {
      const end = collection.lastIndexOf('/')
      const filters = Object.entries(equal).map(([fieldPath, value]) => ({
        fieldFilter: { field: { fieldPath }, op: 'EQUAL', value },
      }))
      const parent = end < 0 ? '' : `/${collection.slice(0, end)}`
      const structuredQuery = {
        from: [{ collectionId: collection.slice(end + 1) }],
        where: filters.length ? { compositeFilter: { op: 'AND', filters } } : undefined,
      }
      return ask(user, `${parent}:runQuery`, { structuredQuery })
    },
    /** Sets the fields and leaves the others as they are, or deletes the document. */
    commit: (user: User, writes: { path: string; fields: Fields | null }[]) =>
      ask(user, ':commit', {
        writes: writes.map(({ path, fields }) => {
          const name = `${DOCUMENTS}/${path}`
          if (!fields) return { delete: name }
          const names = Object.keys(fields)
          const set = names.filter((field) => fields[field] !== NOW)
          const times = names.filter((field) => fields[field] === NOW)
          return {
            update: { name, fields: Object.fromEntries(set.map((field) => [field, fields[field]!])) },
            updateMask: { fieldPaths: set },
            updateTransforms: times.map((fieldPath) => ({ fieldPath, setToServerValue: 'REQUEST_TIME' })),
          }
        }),
      }),
    stop: () => process.kill(-emulator.pid!),
  }
}

async function findPort() {
  const server = createServer()
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  await new Promise((resolve) => server.close(resolve))
  return port
}

/** The emulator believes unsigned tokens. */
function tokenOf(user: Exclude<User, null>) {
  if (user === 'admin') return 'owner'
  const encode = (content: object) => Buffer.from(JSON.stringify(content)).toString('base64url')
  const claims = { sub: user.uid, user_id: user.uid, email: user.email, email_verified: user.isConfirmed }
  return `${encode({ alg: 'none' })}.${encode(claims)}.`
}
