import { database } from '../'
import { openNodeDriver } from '../file/nodeDriver'
import { marcas } from '../tables'
import { cloudNow, cloudTimeOf, keepClockDifference } from './cloudTime'
import { dataSet } from './dataSet'

const HOUR = 3_600_000

it("goes by the cloud's clock after a restart too, until the business leaves", async () => {
  jest.useFakeTimers({ now: 10 * HOUR, doNotFake: ['setImmediate', 'setTimeout', 'nextTick'] })
  const disk = openNodeDriver()
  await database.open({ ...disk, close: async () => {} })
  await keepClockDifference(HOUR)
  expect(cloudNow()).toBe(11 * HOUR)
  const marca = { nombre: 'Olmo', userId: 'ana' }
  const made = await database.write('test', (tx) => tx.insert(marcas).values(marca).returning())
  expect(made).toMatchObject([{ createdAt: 11 * HOUR }])
  // An answer that took long doesn't move the clock.
  await keepClockDifference(HOUR - 500)
  expect(cloudNow()).toBe(11 * HOUR)

  await database.reset()
  await database.pendingCount()
  expect(cloudNow()).toBe(10 * HOUR)

  await keepClockDifference(-HOUR)
  await database.write('test', (tx) => tx.insert(dataSet).values({ ownerId: 'ana', pulledAt: 9 * HOUR }))
  const restart = async () => {
    await database.close()
    await database.open({ ...disk, close: async () => {} })
    await database.pendingCount()
  }
  await restart()
  expect(cloudNow()).toBe(9 * HOUR)

  // Its battery was empty, and its clock begins anew.
  jest.setSystemTime(0)
  await restart()
  await database.pendingCount()
  expect(cloudNow()).toBe(9 * HOUR + 1)
  await database.close()
})

it('dates nothing earlier because the phone is busy', async () => {
  jest.useFakeTimers({ now: 10 * HOUR, doNotFake: ['setImmediate', 'setTimeout', 'nextTick'] })
  await database.open(openNodeDriver())
  // A sale is saved slowly during a synchronisation.
  const kept = keepClockDifference(0)
  const saved = database.write('test', (tx) => {
    jest.setSystemTime(10 * HOUR + 5000)
    return tx.insert(marcas).values({ nombre: 'Olmo', userId: 'ana' })
  })
  await Promise.all([kept, saved])
  expect(await database.db.select().from(marcas)).toMatchObject([{ createdAt: 10 * HOUR + 5000 }])

  // Each look at the clock comes long after the one before.
  let now = Date.now()
  jest.spyOn(Date, 'now').mockImplementation(() => (now += 500))
  const countedAt = Date.now()
  expect(cloudTimeOf(countedAt)).toBe(countedAt)
  jest.restoreAllMocks()
  await database.close()
})
