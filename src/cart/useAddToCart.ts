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

/** Within so many ms a second tap on the same thing is a slip of the finger. */
const SLIP = 300

/** What has to be asked before something enters the cart: which variant it is, or which ones a kit is made of. */
interface Question {
  parentProduct?: Producto
  kitProduct?: Producto
}

/** What became of something that was to enter a document. Neither is true while something has to be asked. */
export interface AddOutcome {
  /** Why it doesn't belong there. */
  refusal?: string
  isAdded?: boolean
}

/** Tells why something doesn't belong into a document, if it doesn't. */
export type Refusal = (item: Producto | Servicio) => string | undefined | Promise<string | undefined>

/**
 * Puts goods into the cart, however they were found. `onAdded` hears of it, so that the search can make room for the
 * next one. Keep `refusalOf` the same function.
 */
export function useAddToCart(
  addProduct: (product: Producto | Servicio) => unknown,
  onAdded: (text?: string) => void,
  refusalOf?: Refusal,
) {
  const [question, setQuestion] = useState<Question>({})
  const latest = useRef({ id: '', until: 0 })

  /** `onTaken`: it needs no more searching. */
  const addIfPossible = useCallback(
    async (item: Producto | Servicio, onTaken?: () => void): Promise<AddOutcome> => {
      const refusal = await refusalOf?.(item)
      if (refusal) return { refusal }
      if (!isService(item) && (await hasVariants(item))) {
        setQuestion({ parentProduct: item })
        return {}
      }
      const isAdded = isService(item) || !(await asksVariants(item))
      if (isAdded) {
        await untilTyped()
        await addProduct(item)
      } else setQuestion({ kitProduct: item })
      onTaken?.()
      return { isAdded }
    },
    [addProduct, refusalOf],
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
          latest.current.until = Date.now() + SLIP
        }
      }),
    [addIfPossible, onAdded],
  )

  // The scanner leaves what it found for the page below: it belongs to the one in front.
  const isFocused = useIsFocused()
  const scanned = useActiveStore((state) => state.productScannedForModal)
  useEffect(() => {
    if (!isFocused || !scanned) return
    useActiveStore.getState().clearProductForModal()
    void add(scanned)
  }, [isFocused, scanned, add])
  useEffect(() => () => useActiveStore.getState().clearProductForModal(), [])

  return { add, addIfPossible, question, ask: setQuestion }
}

/** What stays in a search once something was found by `text`: whatever was typed since, often by a scanner. */
export const restOfSearch = (typed: string, text = typed) =>
  typed.startsWith(text) ? typed.slice(text.length) : typed

export const hasVariants = async ({ id }: Producto) =>
  (await db.$count(productos, and(eq(productos.parentId, id), alive(productos)))) > 0

const asksVariants = async ({ id, isKit }: Producto) =>
  !!isKit && (await db.$count(kitItems, and(eq(kitItems.kitId, id), isChosenBySeller, alive(kitItems)))) > 0
