import { detectCommonBaseAndAttributes, detectVariantCandidatesFromRows } from './variantDetection'

it.each([
  [['Playera Básica - M', 'playera  básica - XL'], 'Playera Básica', 'Talla', ['M', 'XL']],
  [['Funda - Roja', 'Funda - Café oscuro'], 'Funda', 'Color', ['Roja', 'Café oscuro']],
  [['Memoria 32GB', 'Memoria 64 GB'], 'Memoria', 'Capacidad', ['32GB', '64 GB']],
  [['Funda Roja', 'Funda XL'], 'Funda', 'Modelo', ['Roja', 'XL']],
  [['Rojo Funda', 'Azul Funda'], 'Rojo Funda', 'Color', ['Rojo Funda', 'Azul Funda']],
  [['Cable USB', 'Cable USB'], 'Cable USB', 'Modelo', ['Cable USB', 'Cable USB']],
  [['Cable rojo'], 'Cable rojo', 'Modelo', ['Cable rojo']],
  [[], '', 'Modelo', []],
])('reads %j as "%s" by %s', (nombres, commonBaseName, suggestedAttributeName, values) => {
  expect(detectCommonBaseAndAttributes(nombres)).toEqual({ commonBaseName, suggestedAttributeName, values })
})

describe('groups in a file', () => {
  const row = (nombre: string, precioPublico?: number, categoria = 'Accesorios') => ({
    nombre,
    precioPublico,
    categoria,
  })
  const groupsOf = async (...rows: ReturnType<typeof row>[]) =>
    (await detectVariantCandidatesFromRows(rows, 7)).map(
      (group) => `${group.id} ${group.commonBaseName}: ${group.items.map((item) => item.variantValue)}`,
    )

  it('are products of one category that share their first words', async () => {
    expect(
      await groupsOf(
        row('Funda Silicón Azul'),
        row('Camisa Polo Chica', 10),
        row('Funda silicón Rojo'),
        row('Camisa Polo Grande', 50),
        row('Funda Silicón Verde', 0, 'Ofertas'),
      ),
    ).toEqual(['group_1_7 Funda Silicón: Azul,Rojo', 'group_2_7 Camisa Polo: Chica,Grande'])
  })

  it('leave out the product that is named like the group', async () => {
    expect(await groupsOf(row('Cable USB'), row('Cable USB Rojo'), row('Cable USB Azul'))).toEqual([
      'group_1_7 Cable USB: Rojo,Azul',
    ])
  })

  it.each([
    ['prices too far apart', row('Camisa Polo Azul', 10), row('Camisa Polo Roja', 51)],
    ['a name too short', row('Gel - Azul'), row('Gel - Rojo')],
    ['equal names', row('Cable USB'), row('Cable USB')],
    ['single words', row('Camisa'), row('Camisa')],
  ])('are not made of %s', async (_, ...rows) => {
    expect(await groupsOf(...rows)).toEqual([])
  })
})
