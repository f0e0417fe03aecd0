import { searchable, wordsOf } from '../../lib/text'

/** What a column of a list says about one row, with the heading of that column: "Talla", "M". */
export interface StatedOption {
  name: string
  value: string
  /**
   * Whether it tells the article from others of its name, where that doesn't follow from the heading: the shade of a lipstick
   * does, a number that all sizes of a shirt share doesn't.
   */
  tells?: boolean
}

/** Headings that mean one thing: a list says "Talla" where the shop has written "Tamaño". */
const KINDS: [kind: string, heading: RegExp][] = [
  ['size', /^(talla|tamano|medida|numero)/],
  ['colour', /^color/],
  ['content', /^(capacidad|presentacion)/],
  ['flavour', /^sabor/],
  ['model', /^(modelo|diseno|estilo|variante|opcion)/],
  ['material', /^material/],
  ['maker', /^(marca|laboratorio|fabricante)\b/],
  ['unit', /^(unidad|u\.?m)\b/],
]

/** What headings are called that tell pieces of one article apart: where they lie, their batch, the number of each phone. */
const OF_PIECES = [
  'sucursal|tienda|almacen|bodega|ubicacion|estante|anaquel|pasillo',
  'fecha|caducidad|cad|vence|vencimiento|expira|expiracion',
  'lote|serie|imei',
]

/** What headings are called that are no part of the goods, or change from one list to the next. */
const NOT_OF_GOODS = [
  ...OF_PIECES,
  'pais|origen',
  'proveedor|distribuidor|vendedor|contacto|zona|ruta',
  'dia|mes|vigencia|valid[oa]|validez|entrega',
  'temporada|campana|catalogo|pagina|novedad|cambio|aumento|variacion',
  'estado|estatus|status|disponible|disponibilidad|existencia|stock|cantidad|pieza|pza?|minimo|maximo',
  'nota|observacion|comentario|promocion|oferta|descuento|precio|costo|moneda|iva|sat',
  'codigo|clave|cve|sku|barras|referencia|ref|folio|id|imagen|foto|link|liga|url',
]

const hasWordOf = (words: readonly string[]) => {
  const pattern = new RegExp(`\\b(${words.join('|')})(s|es)?\\b`)
  return (heading: string) => pattern.test(searchable(heading))
}

/** Whether a column of this heading tells pieces of one article apart, and no articles. */
export const isOfPieces = hasWordOf(OF_PIECES)

const isNotOfGoods = hasWordOf(NOT_OF_GOODS)

/** Headings of how many pieces an article holds: "Cont.", "Pzas. x caja". */
const HELD = /^(cont|contiene|empaque|pack)\b|^(pieza|pza?|unidad|ud|cant|cantidad)(e?s)?\.? ?(por|x|\/) ?\w/

/** Whether a column of this heading may say what an article is. */
export const describesGoods = (heading: string) => HELD.test(searchable(heading)) || !isNotOfGoods(heading)

/** Headings below which a bare number says what an article is. Below others it may be a price, as below "Kilo". */
const MEASURE = new RegExp(
  `\\b(${[
    'largo|longitud|ancho|alto|altura|fondo|grosor|espesor|diametro|pulgada|calibre|rosca|grano|rin|perfil',
    'watt|potencia|volt|voltaje|ampere|amperaje|graduacion|quilate|contenido|edad|ano|color',
    'kilos|gramos|litros|mililitros|metros|hojas',
  ].join('|')})s?\\b`,
)

export const isMeasure = (heading: string) => [MEASURE, HELD].some((words) => words.test(searchable(heading)))

/** Whether what a column says of an article are words, or a measure: "Cuadro 5", "19 L", 3/8". */
export const hasWords = (heading: string, values: readonly string[]) =>
  isMeasure(heading) || values.every((value) => /\p{L}{2}|\d\s*(\p{L}|["'”″])/u.test(value))

/** The kinds of the headings that were asked for: a list has few of them, and each of its rows asks. */
const kinds = new Map<string, string | undefined>()

function kindOf(heading: string): string | undefined {
  if (!kinds.has(heading)) {
    const text = searchable(heading)
    kinds.set(heading, KINDS.find(([, pattern]) => pattern.test(text))?.[0])
  }
  return kinds.get(heading)
}

/** Whether a heading is that of makers or units. They tell goods of one name apart only where sizes and colours don't. */
export const isUnitOrMaker = (heading: string) => ['maker', 'unit'].includes(kindOf(heading) ?? '')

/** Whether a column tells variants apart: sizes, colours, models. */
export const tellsVariants = (heading: string) => kindOf(heading) !== undefined && !isUnitOrMaker(heading)

/** Whether an option of a row is its size, colour or model, or what else tells it from others of its name. */
export const isVariantValue = ({ name, tells }: StatedOption) => tells ?? tellsVariants(name)

export const isSize = (heading: string) => kindOf(heading) === 'size'

/** "Modelo" is also what options are called when nobody has named them. */
export const isUnnamed = (heading: string) => kindOf(heading) === 'model'

/** Whether two headings mean the same option. */
export const isSameOption = (one: string, other: string) =>
  searchable(one) === searchable(other) || (kindOf(one) !== undefined && kindOf(one) === kindOf(other))

/**
 * Some values as their words, in whatever order they stand: "CH / Rojo" is "Rojo CH". Numbers keep theirs, as 40 x 60 isn't
 * 60 x 40.
 */
export function wordsKey(...values: string[]): string {
  const words = wordsOf(values.join(' '))
  const isNumber = (word: string) => /^\d/.test(word)
  return [...words.filter((word) => !isNumber(word)).sort(), ...words.filter(isNumber)].join(' ')
}
