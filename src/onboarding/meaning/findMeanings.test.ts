import type { VariantOption } from '../../database/tables'
import { findMeanings } from './findMeanings'
import type { KnownItem } from './knownItems'
import type { Naming } from './naming'

const item = (id: string, values: Partial<KnownItem> = {}): KnownItem => ({
  id,
  nombre: id,
  codigoBarras: null,
  parentId: null,
  isKit: false,
  isService: false,
  legacyId: null,
  attributesSummary: null,
  options: [],
  marca: '',
  autor: '',
  editorial: '',
  precioPublico: 0,
  ...values,
})

/** A product with its variants, each with its code if it has one: "CH / Rojo" or "CH / Rojo = 991". */
function withVariants(nombre: string, options: string[], ...variants: string[]): KnownItem[] {
  const optionList: VariantOption[] = options.map((name) => ({ name, values: [] }))
  const sizes = variants.map((variant) => {
    const [summary, codigoBarras = null] = variant.split(' = ')
    const name = `${nombre} - ${summary}`
    return item(name, { parentId: nombre, attributesSummary: summary, codigoBarras })
  })
  return [item(nombre, { options: optionList }), ...sizes]
}

const ISBN = ['9786073100014', '9786073100021'] as const
const shop = [
  item('Coca 600', { codigoBarras: '7501', legacyId: 'p1' }),
  item('Galletas', { codigoBarras: '7501000111206' }),
  item('Taza', { codigoBarras: '75' }),
  item('Balón fútbol rojo', { codigoBarras: '8' }),
  item('Jabón'),
  item('Tubo 1/2"'),
  item('Mica', { attributesSummary: 'iPhone 11' }),
  item('Plato', { codigoBarras: '75' }),
  item('Corte', { isService: true, codigoBarras: 'C1' }),
  item('Aceite Nutrioli', { nombre: 'Aceite', marca: 'Nutrioli' }),
  item('Aceite Capullo', { nombre: 'Aceite', marca: 'Capullo' }),
  item('Pinza', { marca: 'Truper' }),
  item('Lápiz', { marca: 'Pritt' }),
  item('LAPIZ', { marca: 'Barrilito' }),
  item('Falda Juárez 10'),
  item('Aura', { codigoBarras: '978-607-31-0001-4', autor: 'Carlos Fuentes' }),
  item('Confabulario', { autor: 'Juan José Arreola' }),
  ...withVariants('Playera', ['Talla', 'Color'], 'Rojo / CH', 'Rojo / M', 'Azul / CH = 991'),
  ...withVariants('Vidrio', ['Alto', 'Ancho'], '40 / 60'),
  ...withVariants('Gorra', ['Modelo'], 'CH Rojo', 'M Rojo'),
  ...withVariants('Funda', ['Modelo'], 'iPhone 11 = 55', 'iPhone 12 = 55', 'Rosa'),
]

/** The id of what a row means; "+" and the values of a new variant, "nuevo", or "?" where it can't be told. */
async function meaningsOf(...rows: Naming[]) {
  const meanings = await findMeanings(rows, shop)
  return meanings.map((meaning) => {
    if (meaning.kind === 'known') return meaning.item.id
    if (meaning.kind === 'new') return 'nuevo'
    return meaning.kind === 'unclear'
      ? '?'
      : `${meaning.product.id} + ${Object.entries(meaning.values).map(([name, value]) => `${name} ${value}`)}`
  })
}
const row = (nombre: string, values: Partial<Naming> = {}): Naming => ({ nombre, ...values })
const columns = (...opciones: [name: string, value: string][]) => ({
  opciones: opciones.map(([name, value]) => ({ name, value })),
})

it.each<[string, Naming, string]>([
  ['the id of the other app', row('Refresco', { legacyId: 'p1' }), 'Coca 600'],
  ['a printed code, whatever the name', row('Surtido', { codigoBarras: '7501000111206' }), 'Galletas'],
  ['a short number, and a name like its own', row('COCA COLA 600 ML', { codigoBarras: '7501' }), 'Coca 600'],
  ['a short number, and another name', row('Contacto', { codigoBarras: '7501' }), 'nuevo'],
  ['a short number, and another size', row('Coca 2.5 L', { codigoBarras: '7501' }), 'nuevo'],
  ['a short number, and another colour', row('Balón fútbol azul', { codigoBarras: '8' }), 'nuevo'],
  ['a number that two have, and a name like one', row('Plato hondo', { codigoBarras: '75' }), 'Plato'],
  ['a code that two have, and the name of one', row('PLATO', { codigoBarras: '75' }), 'Plato'],
  ['a code that two have, and another name', row('Vaso', { codigoBarras: '75' }), 'nuevo'],
  ['the number of a supplier', row('coca  600', { codigoBarras: 'A-17' }), 'Coca 600'],
  ['a name without its accents', row('JABON'), 'Jabón'],
  ['a name that is written otherwise', row('COCA600.'), 'Coca 600'],
  ['a name with its inches in words', row('TUBO 1/2 PULG.'), 'Tubo 1/2"'],
  ['a name without the sign of its inches', row('TUBO 1/2'), 'Tubo 1/2"'],
  ['a name with a remark', row('COCA 600 *NUEVO PRECIO*'), 'Coca 600'],
  ['the name of a service', row('CORTE'), 'Corte'],
  ['the code of a service', row('Corte de dama', { codigoBarras: 'c1' }), 'Corte'],
  ['an ISBN with other hyphens', row('Aura (RM)', { codigoBarras: ISBN[0] }), 'Aura'],
  ['an ISBN with 10 digits', row('Aura (RM)', { codigoBarras: '607-31-0001-9' }), 'Aura'],
  ['the ISBN of another edition', row('Aura', { codigoBarras: ISBN[1], autor: 'Carlos Fuentes' }), 'nuevo'],
  [
    'an ISBN for a book without one',
    row('Confabulario', { codigoBarras: ISBN[1], autor: 'ARREOLA, Juan José' }),
    'Confabulario',
  ],
  [
    'an ISBN and another author',
    row('Confabulario', { codigoBarras: ISBN[1], autor: 'Octavio Paz' }),
    'nuevo',
  ],
  ['a name that two have, and a brand', row('Aceite', { marca: 'CAPULLO' }), 'Aceite Capullo'],
  ['a name that two have', row('Aceite'), '?'],
  ['a name that two have, and another brand', row('Aceite', { marca: '123' }), 'nuevo'],
  ['a name that one has, and another brand', row('Pinza', { marca: 'Pretul' }), 'nuevo'],
  ['a name, and its brand with a slip in typing', row('Pinza', { marca: 'TRUPPER' }), 'Pinza'],
  ['a name, and no brand', row('Pinza', { marca: 'S/M' }), 'Pinza'],
  ['a name that two makers write otherwise, and a brand', row('LAPIZ', { marca: 'PRITT' }), 'Lápiz'],
  ['a name that two makers write otherwise', row('LAPIZ'), '?'],
  [
    'a name and columns, in any order',
    row('FALDA', columns(['Talla', '10'], ['Escuela', 'JUAREZ'])),
    'Falda Juárez 10',
  ],
  [
    'a name and columns, one of them for all sizes',
    row('FALDA JUAREZ', columns(['Talla', 'UNI'], ['Color', '10'])),
    'Falda Juárez 10',
  ],
  ['a name, and the initials of its author', row('Confabulario', { autor: 'J. J. Arreola' }), 'Confabulario'],
  ['a name with the size that it came with', row('MICA IPHONE11'), 'Mica'],
  ['a variant by its name', row('Funda rosa'), 'Funda - Rosa'],
  ['a variant by its name, turned round', row('Playera CH rojo'), 'Playera - Rojo / CH'],
  ['a variant by half its name', row('Playera rojo'), '?'],
  ['nothing that the shop has', row('Vaso'), 'nuevo'],
])('%s: which product', async (_, naming, expected) => {
  expect(await meaningsOf(naming)).toEqual([expected])
})

it.each<[string, Naming, string]>([
  [
    'a value for each option',
    row('Playera', columns(['Talla', 'M'], ['Color', 'rojo'])),
    'Playera - Rojo / M',
  ],
  [
    'in any order, by other headings',
    row('Playera', columns(['Colores', 'Rojo'], ['Tamaño', 'M'])),
    'Playera - Rojo / M',
  ],
  [
    'a value that no variant has',
    row('Playera', columns(['Talla', 'XG'], ['Color', 'Rojo'])),
    'Playera + Talla XG,Color Rojo',
  ],
  [
    'numbers, each for its option',
    row('Vidrio', columns(['Ancho', '60'], ['Alto', '40'])),
    'Vidrio - 40 / 60',
  ],
  [
    'the same numbers the other way round',
    row('Vidrio', columns(['Ancho', '40'], ['Alto', '60'])),
    'Vidrio + Alto 60,Ancho 40',
  ],
  ['several sizes at once', row('Playera', columns(['Talla', 'CH-M'], ['Color', 'Rojo'])), '?'],
  ['a model that is new', row('Funda', columns(['Modelo', 'iPhone 13'])), 'Funda + Modelo iPhone 13'],
  [
    'words of columns that are one option',
    row('Gorra', columns(['Color', 'Rojo'], ['Talla', 'CH'])),
    'Gorra - CH Rojo',
  ],
  [
    'new words of such columns',
    row('Gorra', columns(['Talla', 'G'], ['Color', 'Rojo'])),
    'Gorra + Modelo G Rojo',
  ],
  ['too few of such words', row('Gorra', columns(['Talla', 'CH'])), '?'],
  ['less than tells variants apart', row('Playera', columns(['Talla', 'CH'])), '?'],
  ['nothing about variants', row('Playera', columns(['Proveedor', 'Olmo'])), 'Playera'],
  ['the code of one variant', row('Playera básica', { codigoBarras: '991' }), 'Playera - Azul / CH'],
  [
    '… and the values of another',
    row('Playera', { codigoBarras: '991', ...columns(['Talla', 'M'], ['Color', 'Rojo']) }),
    '?',
  ],
  ['the code of several variants', row('FUNDA TPU', { codigoBarras: '55' }), 'Funda'],
  [
    '… and a model',
    row('FUNDA TPU', { codigoBarras: '55', ...columns(['Modelo', 'iPhone 12']) }),
    'Funda - iPhone 12',
  ],
])('%s: which variant', async (_, naming, expected) => {
  expect(await meaningsOf(naming)).toEqual([expected])
})

it('looks at the whole file where two rows may mean one product', async () => {
  // By the name only one of several codes is meant: the one that the file has for the product itself.
  const codes = [row('Coca 600', { codigoBarras: '7502' }), row('Coca lata', { codigoBarras: '7501' })]
  expect(await meaningsOf(...codes)).toEqual(['nuevo', 'Coca 600'])
  // Something else has this code by mistake.
  const prices = [
    row('Coca 600', { codigoBarras: '7501', precioPublico: 18 }),
    row('Chicle', { codigoBarras: '7501', precioPublico: 2 }),
    row('Coca-Cola', { codigoBarras: '7501', precioPublico: 18 }),
  ]
  expect(await meaningsOf(...prices)).toEqual(['Coca 600', 'nuevo', 'Coca 600'])
  // Another supplier has numbers of his own. They get out of step, too, where somebody adds a row to his list.
  const coded = (...names: string[]) =>
    ['7501', '991', 'C1'].flatMap((codigoBarras, place) =>
      names[place] ? row(names[place], { codigoBarras }) : [],
    )
  expect(await meaningsOf(...coded('Cera', 'Short', 'Gel'))).toEqual(['nuevo', 'nuevo', 'nuevo'])
  expect(await meaningsOf(...coded('Jabón', 'Coca 600'))).toEqual(['Jabón', 'Coca 600'])
  // A product without variants gets some when the file lists the model that it is, and others.
  const models = ['iPhone 11', 'iPhone 12'].map((model) => row('Mica', columns(['Modelo', model])))
  expect(await meaningsOf(...models)).toEqual(['Mica', 'Mica + Modelo iPhone 12'])
  expect(await meaningsOf(models[1]!)).toEqual(['Mica'])
  // One code for all sizes is no code of the size that has it so far.
  const sizes = ['CH', 'M'].map((size) =>
    row('Playera', { codigoBarras: '991', ...columns(['Talla', size], ['Color', 'Azul']) }),
  )
  expect(await meaningsOf(...sizes)).toEqual(['Playera - Azul / CH', 'Playera + Talla M,Color Azul'])
})
