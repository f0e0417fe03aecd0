import { useIsFocused } from '@react-navigation/native'
import { and, eq } from 'drizzle-orm'
import { useCallback, useEffect, useRef, useState } from 'react'
import { db } from '../database'
import { alive } from '../database/query/conditions'
import { isService, kitItems, type Producto, productos, type Servicio } from '../database/tables'
import { isChosenBySeller } from '../ledger/documents/kitLines'
import { useActiveStore } from '../session/business/useActiveStore'
import { attempt, showAlert } from '../ui'
import { untilTyped } from '../ui/scanning/scans'

/** Milliseconds within which a second tap on the same item is a double tap, and adds nothing. */
const DOUBLE_TAP = 300

/** The open question before an item enters the cart: which variant of a product, or which variants of a kit's parts. */
interface Question {
  parentProduct?: Producto
  kitProduct?: Producto
}

/**
 * Result of adding an item to a document. Both fields are empty while the user is asked for a variant, and when the document had
 * the item already and can't have it twice.
 */
export interface AddOutcome {
  /** Why the document can't have this item, for people. */
  refusal?: string
  isAdded?: boolean
}

/** An item that a document has already, and can't have twice. */
export interface PresentItem {
  productId: string
  /** "Taza de barro ya está en el conteo" */
  text: string
}

/** Tells why a document can't have an item; nothing when it can. */
export type Refusal = (item: Producto | Servicio) => string | undefined | Promise<string | undefined>

/**
 * Adds goods to the cart, whether they were searched, scanned or just created. `onAdded` is called afterwards with the text
 * that the item was found by, so that the search can be cleared. `whyPresent` tells that the document has an item already,
 * where it can be there only once. Pass the same functions at each render.
 */
export function useAddToCart(
  addProduct: (product: Producto | Servicio) => unknown,
  onAdded: (text?: string) => void,
  refusalOf?: Refusal,
  whyPresent?: (item: Producto | Servicio) => string | undefined,
) {
  /** The item that was to be added last, if the document had it already. */
  const [present, setPresent] = useState<PresentItem>()
  const [question, setQuestion] = useState<Question>({})
  const latest = useRef({ id: '', until: 0 })

  /** `onTaken` is called once the item is found: it is in the cart, or only its kit's variants are still asked for. */
  const addIfPossible = useCallback(
    async (item: Producto | Servicio, onTaken?: () => void): Promise<AddOutcome> => {
      const refusal = await refusalOf?.(item)
      if (refusal) return { refusal }
      if (!isService(item) && (await hasVariants(item))) {
        setQuestion({ parentProduct: item })
        return {}
      }
      const isAdded = isService(item) || !(await asksVariants(item))
      const text = whyPresent?.(item)
      setPresent(text ? { productId: item.id, text } : undefined)
      if (text) {
        onTaken?.()
        return {}
      }
      if (isAdded) {
        await untilTyped()
        await addProduct(item)
      } else setQuestion({ kitProduct: item })
      onTaken?.()
      return { isAdded }
    },
    [addProduct, refusalOf, whyPresent],
  )
  const add = useCallback(
    (item: Producto | Servicio, text?: string) =>
      attempt('No se pudo agregar el artículo.', async () => {
        if (latest.current.id === item.id && Date.now() < latest.current.until) return
        latest.current = { id: item.id, until: Number.POSITIVE_INFINITY }
        try {
          const { refusal } = await addIfPossible(item, () => onAdded(text))
          if (refusal) void showAlert('No se puede agregar', refusal)
        } finally {
          latest.current.until = Date.now() + DOUBLE_TAP
        }
      }),
    [addIfPossible, onAdded],
  )

  // The camera page leaves the product that it has scanned in the store's state: the page in front adds it.
  const isFocused = useIsFocused()
  const scanned = useActiveStore((state) => state.productScannedForModal)
  useEffect(() => {
    if (!isFocused || !scanned) return
    useActiveStore.getState().clearProductForModal()
    void add(scanned)
  }, [isFocused, scanned, add])
  useEffect(() => () => useActiveStore.getState().clearProductForModal(), [])

  const { parentProduct } = question
  return {
    add,
    addIfPossible,
    question,
    ask: setQuestion,
    /** The question for a variant as `useScannedGoods` takes it. */
    variantQuestion: parentProduct && {
      parentProduct,
      answer: (variant: Producto) => {
        setQuestion({})
        void add(variant)
      },
    },
    present,
    forgetPresent: () => setPresent(undefined),
  }
}

/** What stays in the search field after an item was found by `text`: whatever was typed since, often by a scanner. */
export const restOfSearch = (typed: string, text = typed) =>
  typed.startsWith(text) ? typed.slice(text.length) : typed

export const hasVariants = async ({ id }: Producto) =>
  (await db.$count(productos, and(eq(productos.parentId, id), alive(productos)))) > 0

const asksVariants = async ({ id, isKit }: Producto) =>
  !!isKit && (await db.$count(kitItems, and(eq(kitItems.kitId, id), isChosenBySeller, alive(kitItems)))) > 0
