import { database } from '../'
import { describeTable } from '../declare/declarations'
import { openNodeDriver } from '../file/nodeDriver'
import type { Statements } from '../file/statements'
import { schema } from '../schema'
import { movimientos } from '../tables'
import { noteValuesBefore } from './valuesBefore'

it('looks up each row that comes among the changes that wait, however many these are', async () => {
  const disk = openNodeDriver()
  await database.open(disk)
  const run = jest.fn()
  await noteValuesBefore({ run } as unknown as Statements, schema, describeTable(movimientos), [['venta']])
  const plan = await disk.all(`explain query plan ${run.mock.lastCall![0]}`)
  expect(plan.map((step) => step.at(-1))).toEqual([
    expect.stringMatching(/^SCAN row/),
    expect.stringContaining('(tbl=? AND id=?)'),
  ])
})
