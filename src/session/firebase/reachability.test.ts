import type { Firestore, Query } from 'firebase/firestore'
import { setAhead } from '../../database/cloud/cloudClock'
import { reconnect } from './firebase'
import { Reachability, SilentCloud } from './reachability'

jest.mock('./firebase', () => ({ reconnect: jest.fn(async () => {}) }))
jest.mock('./readFromServer', () => ({
  readFromServer: () => ({ snapshot: new Promise(() => {}), stop: () => {} }),
}))

const HOUR = 3_600_000

const firestore = {
  toJSON: () => ({ settings: { host: 'cloud', ssl: true }, databaseId: { projectId: 'shop', database: '' } }),
  app: { options: {} },
} as unknown as Firestore

/** The cloud's clock is ahead by an hour, and looked at somewhere on the way. */
function answerAfter(there: number, back: number) {
  jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async () => {
    jest.setSystemTime(Date.now() + there)
    const readTime = new Date(Date.now() + HOUR).toISOString()
    jest.setSystemTime(Date.now() + back)
    return new Response(JSON.stringify([{ readTime }]))
  })
}

beforeEach(() => {
  jest.useFakeTimers()
  jest.mocked(reconnect).mockClear()
})
afterEach(() => jest.restoreAllMocks())

it("knows the cloud's clock better with each quick answer, and no worse after a slow one", async () => {
  const reachability = new Reachability(firestore)
  const differences: number[] = []
  for (const [there, back] of [
    [1500, 500],
    [20, 20],
    [0, 3000],
  ] as const) {
    answerAfter(there, back)
    await reachability.cloudTime()
    differences.push(reachability.clockDifference - HOUR)
  }
  expect(differences).toEqual([500, 0, 0])
})

it('goes on with what the device knew before its start, though the first answer is slow', async () => {
  setAhead(HOUR)
  const reachability = new Reachability(firestore)
  answerAfter(0, 8000)
  await reachability.cloudTime()
  expect(reachability.clockDifference).toBe(HOUR)
  setAhead(0)
})

it.each([
  ['', 0],
  [', also where the date is put back meanwhile', 24 * HOUR],
])('gives up a cloud that answers nothing for 30 seconds, though it can be reached%s', async (_, ahead) => {
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json([{ readTime: new Date() }]))
  const cloud = new Reachability(firestore)
  const answers = [cloud.read({} as Query), cloud.write(new Promise(() => {}))].map((answer) =>
    expect(answer).rejects.toThrow(SilentCloud),
  )
  jest.setSystemTime(Date.now() - ahead)
  await jest.advanceTimersByTimeAsync(32_000)
  await Promise.all(answers)
  // Once on the way, since more often would make a long answer begin again and again, and once at the end.
  expect(reconnect).toHaveBeenCalledTimes(2)
})

it('knows at once when the cloud has no answers left for today', async () => {
  jest.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('{}', { status: 429 }))
  await expect(new Reachability(firestore).cloudTime()).rejects.toThrow(SilentCloud)
})
