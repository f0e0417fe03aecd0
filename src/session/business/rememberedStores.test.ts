import { chooseStore } from './rememberedStores'

it.each([
  ['centro', 'the oldest for who has never worked here', {}],
  ['norte', 'where he worked last', { last: 'norte', lastOfDevice: 'sur' }],
  ['sur', 'where the device was used last, for a new user of it', { lastOfDevice: 'sur' }],
  ['sur', 'the one that he lost, once he has it back', { last: 'norte', lost: 'sur' }],
  ['norte', 'his last one, while the lost one is closed to him', { last: 'norte', lost: 'closed' }],
  [
    'centro',
    'the oldest, not that of others, when his last one is closed',
    { last: 'closed', lastOfDevice: 'sur' },
  ],
])('opens %s: %s', (expected, _, remembered) => {
  const allowed = [{ id: 'centro' }, { id: 'norte' }, { id: 'sur' }]
  const nothing = { last: null, lastOfDevice: null, lost: null }
  expect(chooseStore(allowed, { ...nothing, ...remembered })?.id).toBe(expected)
})
