import type { Firestore } from 'firebase/firestore'
import { Reachability } from './reachability'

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

it("knows the cloud's clock better with each quick answer, and no worse after a slow one", async () => {
  jest.useFakeTimers()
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
