import { readUpdateLog } from '../device/updates'
import { checkAndGetUpdatesLogs } from './updatesLog'

jest.mock('../device/updates', () => ({ readUpdateLog: jest.fn() }))

const at = new Date(2026, 2, 14, 9, 5).getTime()
const time = new Date(at).toLocaleTimeString()
const note = (message: string, more = {}) => ({ timestamp: at, level: 'info', message, ...more })

it.each([
  [[], null],
  [
    ['a', 'b', 'c', 'd'].map((message) => note(message)),
    `[${time}] [info] b\n[${time}] [info] c\n[${time}] [info] d`,
  ],
  [
    [
      note('a'),
      note('slow', { level: 'warn', code: 'Timeout', stacktrace: ['one', 'two'] }),
      note('Rollback done', { code: '' }),
    ],
    `[${time}] [warn] [Code: Timeout] slow\nStacktrace:\none\ntwo\n\n[${time}] [info] [Code: N/A] Rollback done`,
  ],
])('tells problems in full, else the last three notes', async (entries, text) => {
  jest.mocked(readUpdateLog).mockResolvedValue(entries)
  expect(await checkAndGetUpdatesLogs()).toBe(text)
})
