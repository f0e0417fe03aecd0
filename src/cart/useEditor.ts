import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import type { TextInput } from 'react-native'
import type { Producto, Servicio } from '../database/tables'
import { useStaysInStore } from '../session/business/workplace'
import { useStoreLabel } from '../session/tiendas/tiendasQueries'
import { attempt, confirm, showAlert, useIsWide, useLeaveGuard, useOnce } from '../ui'
import { goBack, navigate } from '../ui/navigation'
import type { EditorKind, EditorWords } from './editorKind'
import { restOfSearch, useAddToCart } from './useAddToCart'
import { useNewProducts } from './useNewProducts'
import { useScannedGoods } from './useScannedGoods'
import { whyNoGoods } from './whyNoGoods'

/** The document that an editor works on. */
interface EditedDocument {
  isEditMode: boolean
  hasUnsavedChanges: boolean
  /** It has goods: without any it can't be saved. */
  hasLines: boolean
  /** All that it needs is filled in. Left out, it needs nothing but lines. */
  isComplete?: boolean
  /** Its total is known. Until then its buttons wait. */
  isPriced?: boolean
  /** `clear` would remove something. */
  canClear: boolean
  /** `selectedVariants` are the variants that were chosen for the parts of a kit. */
  addProduct: (product: Producto | Servicio, selectedVariants?: Record<string, string>) => unknown
  /** Tells that the document has a product already, where it can be there only once: "Taza ya está en el conteo". */
  whyPresent?: (product: Producto | Servicio) => string | undefined
  /** Sets how many pieces of an item there are. */
  setManualQuantity?: (productId: string, quantity: number) => void
  clear: () => void
  /** Gives `false` when the user thought better of it, or something is missing. */
  save: () => Promise<unknown>
}

interface EditorOptions {
  kind: EditorWords & Partial<EditorKind>
  /** The document's own store, whichever one is active. */
  tiendaId: string
  document: EditedDocument
  /** A page of the menu: it has no way back, and stays alive. */
  isMain?: boolean
  /** Begins the next document. */
  onNew: () => void
}

/** What people do with a document from its first line until it is saved: goods, details, done. */
export function useEditor({ kind, tiendaId, document, isMain = false, onNew }: EditorOptions) {
  const { isEditMode, hasUnsavedChanges, hasLines, addProduct, clear, save } = document
  const { one, clearTitle, failure = `No se pudo guardar la ${one}.`, savedText, leave = LEAVE } = kind
  useStaysInStore(hasUnsavedChanges || hasLines)
  const [step, setStep] = useState<'cart' | 'details' | 'done'>('cart')
  const [sheet, setSheet] = useState<'search' | 'variant'>()
  const [search, setSearch] = useState('')
  const field = useRef<TextInput>(null)
  const isWide = useIsWide()
  const tiendaNombre = useStoreLabel(tiendaId)

  const clearSearch = useCallback((text?: string) => {
    setSearch((typed) => restOfSearch(typed, text))
    setSheet(undefined)
    field.current?.focus()
  }, [])
  const refusalOf = kind.refusalOf ?? (kind.takesAll ? undefined : whyNoGoods)
  const latest = useRef(document)
  useLayoutEffect(() => {
    latest.current = document
  })
  const whyPresent = useCallback((item: Producto | Servicio) => latest.current.whyPresent?.(item), [])
  const goods = useAddToCart(addProduct, clearSearch, refusalOf, whyPresent)
  const { add, addIfPossible, question, ask, variantQuestion, present, forgetPresent } = goods
  const addNew = useCallback(
    async (product: Producto, quantity?: number) => {
      await add(product)
      if (quantity) latest.current.setManualQuantity?.(product.id, quantity)
    },
    [add],
  )
  const takeNewProduct = useNewProducts(!!kind.expectsNew, addNew)
  const backToCart = () => setStep('cart')
  const { allowLeaving, whileSaving } = useLeaveGuard(
    hasUnsavedChanges && step !== 'done',
    { ...leave, message: 'Tienes cambios sin guardar. ¿Estás seguro de que quieres salir?' },
    { onLeave: isMain ? onNew : undefined, onBack: step === 'details' ? backToCart : undefined },
  )
  // Enter and a press of the button may come together.
  const [submit, isSaving] = useOnce(async () => {
    // A scanned item that isn't in the cart yet would leave the shop unpaid.
    if (scanned.isWaiting) return
    if (!hasLines) return showAlert('Carrito vacío', 'Agrega al menos un producto antes de guardar.')
    if (!(await attempt(failure, () => whileSaving(save)))) return
    if (!isEditMode || kind.alwaysDone) return setStep('done')
    allowLeaving()
    if (savedText) await showAlert('Éxito', savedText)
    goBack()
  })
  const scanned = useScannedGoods({
    addIfPossible,
    isBusy: isSaving || !!(question.parentProduct || question.kitProduct),
    isDone: step === 'done',
    onNew,
    variantQuestion,
    cover: sheet ?? (step === 'details' ? step : undefined),
  })

  return {
    kind,
    tiendaId,
    tiendaNombre,
    document,
    isMain,
    step,
    sheet,
    search,
    setSearch,
    add,
    addNew,
    question,
    ask,
    clearSearch,
    scanned,
    present,
    forgetPresent,
    /** The search field beside the cart, in wide windows. On phones the search is a sheet that closes. */
    field: isWide ? field : undefined,
    /** To the page that follows the goods. */
    openDetails: () => {
      forgetPresent()
      setStep('details')
    },
    backToCart,
    openSearch: () => (isWide ? field.current?.focus() : setSheet('search')),
    createVariant: () => setSheet('variant'),
    /** Opens the form for a new product, which begins with the searched text. Once saved, the product enters the document. */
    createProduct: () =>
      navigate('Producto', {
        searched: search.trim() || undefined,
        isPurchase: kind.expectsNew,
        // Only sales take whatever can be sold.
        isSold: kind.takesAll,
        onProductCreated: takeNewProduct,
      }),
    closeSheet: () => setSheet(undefined),
    submit,
    isSaving,
    askToClear: async () => {
      const question = kind.clearQuestion ?? `¿Quieres quitar todos los artículos de la ${one}?`
      if (await confirm(clearTitle, question, { action: 'Limpiar', harmful: true })) {
        clear()
        scanned.forgetProblems()
        forgetPresent()
      }
    },
  }
}

export type Editor = ReturnType<typeof useEditor>

const LEAVE = { title: 'Descartar cambios', action: 'Salir' }
