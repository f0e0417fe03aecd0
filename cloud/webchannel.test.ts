import { type Cloud, startCloud } from './server'

let cloud: Cloud
beforeEach(async () => {
  cloud = await startCloud({ port: 0 })
})
afterEach(() => cloud.close())

const DATABASE = 'projects/demo-quimbo/databases/(default)'

/** Speaks to the cloud like the SDK, but shows what comes over the wire. */
async function openListen(headers: string, message: object) {
  const channel = `${cloud.url}/google.firestore.v1.Firestore/Listen/channel?VER=8&database=${DATABASE}`
  const post = (query: string, fields: Record<string, string>) =>
    fetch(`${channel}${query}`, { method: 'POST', body: new URLSearchParams(fields) })
  const opened = await post('&RID=1', {
    headers,
    count: '1',
    ofs: '0',
    req0___data__: JSON.stringify(message),
  })
  const [, id] = /"c","([^"]+)"/.exec(await opened.text())!
  /** One answer in long polling, as phones do it. */
  const poll = async (confirmed: number) =>
    (await fetch(`${channel}&SID=${id}&RID=rpc&AID=${confirmed}&CI=1&TYPE=xmlhttp`)).text()
  return { post: (query: string, fields = {}) => post(`&SID=${id}${query}`, fields), poll }
}

const watchVersion = {
  database: DATABASE,
  addTarget: { documents: { documents: [`${DATABASE}/documents/config/app_version`] }, targetId: 2 },
}

it('tells a client with an invalid token so, which makes the SDK fetch a new one', async () => {
  const { poll } = await openListen('Authorization:Bearer a.b.c\r\n', watchVersion)
  expect(await poll(0)).toContain('"status":"UNAUTHENTICATED"')
})

it('sends again what the client did not confirm', async () => {
  const { poll } = await openListen('', watchVersion)
  const first = await poll(0)
  expect(await poll(0)).toBe(first)
  const ids = [...first.matchAll(/\[(\d+),\[\{/g)].map(([, id]) => Number(id))
  expect(await poll(ids[1]!)).not.toContain(`[${ids[1]},`)
})

it('takes a message that comes twice once', async () => {
  const { post, poll } = await openListen('', watchVersion)
  await poll(0)
  const again = { count: '1', ofs: '0', req0___data__: JSON.stringify(watchVersion) }
  const before = await (await post('&RID=2&AID=0')).text()
  expect(await (await post('&RID=3&AID=0', again)).text()).toBe(before)
})

it('sends a client of an ended session away, to open a new one', async () => {
  const { post } = await openListen('', watchVersion)
  await post('&TYPE=terminate')
  expect((await post('&RID=2')).status).toBe(400)
})
