import { proposeNames } from './nameGroups'

it('groups equal names, the most frequent first', async () => {
  expect(await proposeNames(['Té', 'Café', ' ', 'café ', 'CAFE', 'Café', 'constructor'], [])).toEqual([
    { canonicalName: 'Café', variations: ['Café', 'café', 'CAFE'], existingDbOptions: [], count: 4 },
    { canonicalName: 'Té', variations: ['Té'], existingDbOptions: [], count: 1 },
    { canonicalName: 'constructor', variations: ['constructor'], existingDbOptions: [], count: 1 },
  ])
})

it.each([
  ['papelería', ['Cartera', 'Papelería y Oficina'], ['Papelería y Oficina']],
  ['Arte', ['Cartera', 'Arte y Diseño', 'arte'], ['arte', 'Arte y Diseño']],
  ['Cables USB, nuevos', ['Cables', 'Nuevos', 'USB nuevos'], ['Cables', 'USB nuevos', 'Nuevos']],
  ['ELECTRONICA', ['Electrónica Gaming', 'Electrónica'], ['Electrónica', 'Electrónica Gaming']],
  ['♥', ['★', '♥'], ['♥']],
])('finds for "%s" among %j', async (name, existing, options) => {
  const [group] = await proposeNames([name], existing)
  expect(group).toMatchObject({ canonicalName: options[0], existingDbOptions: options })
})
