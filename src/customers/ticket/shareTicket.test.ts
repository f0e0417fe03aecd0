import { ticketFilename } from './shareTicket'

jest.mock('../../device/captureComponent', () => ({}))
jest.mock('../../device/print', () => ({}))
jest.mock('../../session/files/shareFile', () => ({}))

it.each([
  ['Hugo  Paz Ríos', 512, 'ticket_Hugo_Paz_Ríos_5-3-2026_512.png'],
  ['a/b\\..\n"c"\u202e:*?', null, 'ticket_a_b_.._c_5-3-2026.png'],
  ['ñ'.repeat(70), 7, `ticket_${'ñ'.repeat(60)}_5-3-2026_7.png`],
])('makes a file name of %j', (name, number, expected) => {
  expect(ticketFilename(name, new Date(2026, 2, 5).getTime(), number)).toBe(expected)
})
