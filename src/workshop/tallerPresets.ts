import { withoutAccents } from '../lib/text'

/** What a workshop of one kind receives most, offered as chips. */
export interface TallerPresets {
  equipos: string[]
  accesorios: string[]
  defaultEquipo: string
}

const none = 'Sin accesorios'

/** The presets with the words of `tipoNegocio` that they stand for. The first entry with a matching word counts. */
const KINDS: [words: string[], presets: TallerPresets][] = [
  [
    ['celular', 'phone', 'smart', 'movil', 'telefon'],
    {
      equipos: ['Celular', 'Tablet', 'Bocina', 'Smartwatch', 'Audífonos', 'Laptop'],
      accesorios: ['Cargador', 'Cable USB', 'Funda / Case', 'Mica / Protector', 'Chip / SIM', 'Caja', none],
      defaultEquipo: 'Celular',
    },
  ],
  [
    ['comput', 'laptop', 'pc', 'informat', 'tecnolog'],
    {
      equipos: [
        'Laptop',
        'PC de Escritorio',
        'Tablet',
        'Monitor',
        'Impresora',
        'Consola de Videojuegos',
        'Bocina',
      ],
      accesorios: ['Cargador / Eliminador', 'Cable de corriente', 'Mouse / Teclado', 'Funda / Mochila', none],
      defaultEquipo: 'Laptop',
    },
  ],
  [
    ['electr', 'audio', 'video', 'tv'],
    {
      equipos: [
        'Celular',
        'Tablet',
        'Bocina',
        'Televisor / Pantalla',
        'Smartwatch',
        'Consola',
        'Audífonos',
        'Laptop',
      ],
      accesorios: [
        'Cargador / Eliminador',
        'Control remoto',
        'Cable de corriente',
        'Cable HDMI/USB',
        'Funda',
        none,
      ],
      defaultEquipo: 'Celular',
    },
  ],
  [
    ['blanca', 'refriger', 'lavador', 'hogar'],
    {
      equipos: [
        'Microondas',
        'Licuadora',
        'Freidora de Aire',
        'Ventilador',
        'Cafetera',
        'Aspiradora',
        'Plancha',
        'Horno',
      ],
      accesorios: ['Cable de corriente', 'Vaso / Jarra', 'Aspas / Rejilla', 'Bandeja', none],
      defaultEquipo: 'Microondas',
    },
  ],
  [
    ['auto', 'mecanic', 'moto', 'vehicul'],
    {
      equipos: [
        'Automóvil',
        'Motocicleta',
        'Batería',
        'Alternador',
        'Marcha',
        'Computadora Automotriz',
        'Estéreo',
      ],
      accesorios: ['Llaves', 'Tapones', 'Tarjeta de circulación', none],
      defaultEquipo: 'Automóvil',
    },
  ],
]

const TOOLS: TallerPresets = {
  equipos: [
    'Taladro',
    'Rotomartillo',
    'Esmeriladora',
    'Sierra Circular',
    'Soldadora',
    'Bomba de Agua',
    'Motor Eléctrico',
    'Inversor',
    'Pulidora',
    'Compresor',
    'Generador',
    'Celular / Tablet',
  ],
  accesorios: [
    'Cargador',
    'Batería',
    'Caja / Maletín',
    'Broquero / Llave',
    'Cable de corriente',
    'Disco / Broca',
    none,
  ],
  defaultEquipo: 'Taladro',
}

export function getTallerPresets(tipoNegocio: string | null | undefined): TallerPresets {
  const written = (tipoNegocio ?? '').toLowerCase()
  const find = (text: string) => KINDS.find(([words]) => words.some((word) => text.includes(word)))?.[1]
  return find(written) ?? find(withoutAccents(written)) ?? TOOLS
}
