import { isLibreria } from '../database/tables'
import { groupBy } from '../lib/groupBy'

/** A descriptive field that products have beyond their columns. Its value is kept as an attribute. */
export interface ProductFieldDefinition {
  /** The attribute key. */
  key: string
  label: string
  /** The heading that the field stands under. */
  category: string
  /** A checkbox keeps "true" or "false"; autocomplete offers what other products have. */
  inputType: 'checkbox' | 'text' | 'autocomplete' | 'number' | 'select'
  placeholder: string
  /** What a select offers. */
  options?: string[]
  /** The attribute key whose values autocomplete offers. */
  autocompleteKey?: string
}

const under = (category: string, ...fields: Omit<ProductFieldDefinition, 'category'>[]) =>
  fields.map((field): ProductFieldDefinition => ({ ...field, category }))

const text = (placeholder: string) => ({ inputType: 'text', placeholder }) as const

const select = (placeholder: string, options: string) =>
  ({ inputType: 'select', placeholder, options: options.split(', ') }) as const

const RELIGIOUS_SWITCH: ProductFieldDefinition = {
  key: 'es_contenido_religioso',
  label: '¿Es contenido religioso?',
  category: 'Características de Biblia',
  inputType: 'checkbox',
  placeholder: 'Activa para mostrar campos de Biblia/devocional',
}

const GENRES =
  'Ficción, No Ficción, Infantil, Juvenil, Religioso/Cristiano, Autoayuda, Educativo, Biografía, Historia, Ciencia, Arte, Cocina, Negocios, Otro'

const LIBRO_ATTRIBUTE_FIELDS: ProductFieldDefinition[] = [
  RELIGIOUS_SWITCH,
  ...under(
    'Información Editorial',
    { key: 'editorial', label: 'Editorial', ...text('Ej: Porrúa, Planeta...') },
    {
      key: 'autor_editor',
      label: 'Autor/Editor',
      inputType: 'autocomplete',
      placeholder: 'Ej: Juan Rulfo, Rosario Castellanos...',
      autocompleteKey: 'autor_editor',
    },
    { key: 'anio_publicacion', label: 'Año de Publicación', ...text('Ej: 2023') },
    {
      key: 'codigo_distribuidora',
      label: 'Código Distribuidora',
      ...text('Código del producto en la distribuidora'),
    },
  ),
  ...under(
    'Características del Libro',
    { key: 'num_paginas', label: 'Número de Páginas', inputType: 'number', placeholder: 'Ej: 320' },
    {
      key: 'idioma',
      label: 'Idioma',
      ...select('Selecciona el idioma', 'Español, Inglés, Portugués, Francés, Alemán, Italiano, Otro'),
    },
    {
      key: 'tipo_encuadernacion',
      label: 'Tipo de Encuadernación',
      ...select('Selecciona el tipo', 'Pasta Dura, Pasta Blanda, Rústica, Bolsillo, Espiral, Tela'),
    },
    { key: 'genero_tematica', label: 'Género/Temática', ...select('Selecciona el género', GENRES) },
  ),
  ...under(
    'Colección',
    {
      key: 'serie_coleccion',
      label: 'Serie/Colección',
      ...text('Ej: Sepan cuántos, Clásicos ilustrados...'),
    },
    { key: 'numero_serie', label: 'Número en Serie', ...text('Ej: Tomo 1, Libro 3...') },
    { key: 'edicion', label: 'Edición', ...text('Ej: 1ra Edición, Edición Especial...') },
  ),
  ...under('Información Adicional', {
    key: 'condicion',
    label: 'Condición',
    ...select(
      'Selecciona la condición',
      'Nuevo, Usado - Como Nuevo, Usado - Buen Estado, Usado - Aceptable, Reacondicionado',
    ),
  }),
]

const BIBLIA_ATTRIBUTE_FIELDS = under(
  RELIGIOUS_SWITCH.category,
  {
    key: 'version_biblica',
    label: 'Versión Bíblica',
    ...select('Selecciona la versión', 'RVR60, RVR95, NVI, NTV, DHH, LBLA, TLA, PDT, NBV, Otra'),
  },
  {
    key: 'denominacion',
    label: 'Denominación',
    ...select('Selecciona la denominación', 'Evangélico, Católico, Interdenominacional, No Aplica'),
  },
  {
    key: 'tamano_letra',
    label: 'Tamaño de Letra',
    ...select('Selecciona el tamaño de letra', '10pts, 12pts, 14pts, Gigante, Super Gigante, Compacta'),
  },
  {
    key: 'tipo_pasta',
    label: 'Tipo de Pasta',
    ...select('Selecciona el tipo de pasta', 'Rústica, Dura, Piel, Piel Italiana, Símil Piel, Tela, Vinil'),
  },
  { key: 'color', label: 'Color', ...text('Ej: Negro, Café, Rosa...') },
  { key: 'medidas', label: 'Medidas (cm)', ...text('Ej: 15x21 cm') },
  {
    key: 'publico_objetivo',
    label: 'Público Objetivo',
    ...select('Selecciona el público objetivo', 'General, Mujer, Hombre, Jóvenes, Niños, Parejas, Líderes'),
  },
)

const ALL_FIELDS = [...LIBRO_ATTRIBUTE_FIELDS, ...BIBLIA_ATTRIBUTE_FIELDS]

/** The heading under which a field is filed; nothing for other attributes. */
export const fieldCategory = (key: string) => ALL_FIELDS.find((field) => field.key === key)?.category

export interface ProductFieldSet {
  fields: ProductFieldDefinition[]
  /** Books carry no brand. */
  hideMarca: boolean
  hasReligiousContentToggle: boolean
}

/** The extra fields of a business: books have some, religious ones more, everything else none. */
export function getProductFields(
  tipoNegocio: string | null | undefined,
  isReligious = false,
): ProductFieldSet {
  if (!isLibreria(tipoNegocio)) return { fields: [], hideMarca: false, hasReligiousContentToggle: false }
  const [toggle, ...bookFields] = LIBRO_ATTRIBUTE_FIELDS
  return {
    // The Bible fields belong right under the switch that shows them.
    fields: isReligious ? [toggle!, ...BIBLIA_ATTRIBUTE_FIELDS, ...bookFields] : LIBRO_ATTRIBUTE_FIELDS,
    hideMarca: true,
    hasReligiousContentToggle: true,
  }
}

/** The category whose books are Bibles. */
export const isBibliasCategory = (nombre: string) => /^\s*biblias?\s*$/i.test(nombre)

export const groupFieldsByCategory = (fields: ProductFieldDefinition[]) =>
  groupBy(fields, (field) => field.category)

const SUMMARY_LEADS = ['editorial', 'tamano_letra', 'tipo_pasta', 'color']

/** What sets a product apart, as one text: "Porrúa | Piel | Negro". Empty when nothing does. */
export function generateAttributesSummary(attributes: Record<string, string | null | undefined>) {
  const keys = new Set([...SUMMARY_LEADS, ...Object.keys(attributes)])
  return [...keys]
    .map((key) => attributes[key]?.trim())
    .filter(Boolean)
    .join(' | ')
}
