import { database } from '../'
import { openNodeDriver } from '../file/nodeDriver'
import { marcas } from '../tables'
import { cloudNow, keepCloudTime } from './cloudTime'
import { dataSet } from './dataSet'

const HOUR = 3_600_000

it("goes by the cloud's clock after a restart too, until the business leaves", async () => {
  jest.useFakeTimers({ now: 10 * HOUR, doNotFake: ['setImmediate', 'setTimeout', 'nextTick'] })
  const disk = openNodeDriver()
  await database.open({ ...disk, close: async () => {} })
  await keepCloudTime(11 * HOUR)
  expect(cloudNow()).toBe(11 * HOUR)
  const marca = { nombre: 'Olmo', userId: 'ana' }
  const made = await database.write('test', (tx) => tx.insert(marcas).values(marca).returning())
  expect(made).toMatchObject([{ createdAt: 11 * HOUR }])
  // An answer that took long doesn't move the clock.
  await keepCloudTime(11 * HOUR - 500)
  expect(cloudNow()).toBe(11 * HOUR)

  await database.reset()
  await database.pendingCount()
  expect(cloudNow()).toBe(10 * HOUR)

  await keepCloudTime(9 * HOUR)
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
