import {
  categorias,
  categoriasMarcas,
  categoriasTiposArticulo,
  marcas,
  tiposArticulo,
} from '../../database/tables'
import { deriveId, textInId } from '../../lib/ids'
import { normalizeString } from '../../lib/text'
import type { IconName } from '../../ui'

/** The three lists that products are sorted by. */
export type ClassName = 'categorias' | 'tipos' | 'marcas'

interface ClassTexts {
  title: string
  icon: IconName
  search: string
  none: string
  notFound: string
  first: string
  create: string
  edit: string
  label: string
  placeholder: string
  question: (nombre: string) => string
  created: string
  updated: string
  deleted: string
}

const linked = {
  notFound: 'No se encontraron resultados.',
  first: 'Toca el botón "+" para agregar una nueva.',
  question: (nombre: string) => `¿Estás seguro de que quieres borrar "${nombre}"?`,
  created: 'Guardado correctamente.',
  updated: 'Guardado correctamente.',
  deleted: 'Borrado correctamente.',
}

export const CLASS_TEXTS: Record<ClassName, ClassTexts> = {
  categorias: {
    title: 'Categorías',
    icon: 'folder-outline',
    search: 'Buscar categorías',
    none: 'No hay categorías',
    notFound: 'No se encontraron categorías con ese nombre.',
    first: 'Toca el botón "+" para agregar tu primera categoría de productos.',
    create: 'Nueva Categoría',
    edit: 'Editar Categoría',
    label: 'Nombre de la categoría',
    placeholder: 'Ej. Bebidas',
    question: (nombre) => `¿Estás seguro de que quieres borrar la categoría "${nombre}"?`,
    created: 'Categoría creada correctamente.',
    updated: 'Categoría actualizada correctamente.',
    deleted: 'Categoría borrada.',
  },
  tipos: {
    ...linked,
    title: 'Subcategorías',
    icon: 'tag-outline',
    search: 'Buscar subcategorías',
    none: 'No hay subcategorías',
    create: 'Nueva Subcategoría',
    edit: 'Editar Subcategoría',
    label: 'Nombre de la subcategoría',
    placeholder: 'Ej. Camisetas',
  },
  marcas: {
    ...linked,
    title: 'Marcas',
    icon: 'bookmark-outline',
    search: 'Buscar marcas',
    none: 'No hay marcas',
    create: 'Nueva Marca',
    edit: 'Editar Marca',
    label: 'Nombre de la marca',
    placeholder: 'Ej. La Costeña',
  },
}

export const classTables = { categorias, tipos: tiposArticulo, marcas }

/** Two phones that both make a class of one name make one: written with `tx.insertOnce`. */
export const classId = (ownerId: string, name: ClassName, nombre: string) =>
  deriveId(ownerId, name, textInId(normalizeString(nombre)))

/** Where the categories of a subcategory or brand stand, each with the column that names it. */
export const classLinks = {
  tipos: {
    table: categoriasTiposArticulo,
    itemId: categoriasTiposArticulo.tipoArticuloId,
    key: 'tipoArticuloId',
  },
  marcas: { table: categoriasMarcas, itemId: categoriasMarcas.marcaId, key: 'marcaId' },
} as const
