import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { fieldCategory } from '../../inventory/productFields'
import { isSame } from '../../lib/isSame'
import { useStaysInStore, useWorkplace } from '../../session/business/workplace'
import { readVariantValues } from '../variants/variantValues'
import { blankForm, type ItemForm } from './itemForm'
import { type LoadedItem, loadItem } from './loadItem'

interface Options {
  /** Missing for a new item. */
  productoId?: string
  isService?: boolean
  editMode?: boolean
  /** A new item is being bought: no stock is counted. */
  isPurchase?: boolean
  /** What a new item begins with. */
  prefill?: Partial<ItemForm>
}

type Change = Partial<ItemForm> | ((form: ItemForm) => Partial<ItemForm>)
export type ChangeForm = (change: Change) => void
export type ProductoLogic = ReturnType<typeof useProductoLogic>

/** The form of a product, variant or service: new, looked at, or edited. */
export function useProductoLogic(options: Options) {
  const { productoId, isService = false, editMode = false, isPurchase = false, prefill } = options
  const [mode, setMode] = useState<'create' | 'view' | 'edit'>(productoId ? 'view' : 'create')
  const [loaded, setLoaded] = useState<LoadedItem>()
  const [problem, setProblem] = useState<Error | 'missing'>()
  const [form, setForm] = useState<ItemForm>({ ...blankForm, ...prefill })
  /** Counts up with each load, and when the user begins to type: what comes later than that is dropped. */
  const turn = useRef(0)
  const isTyping = useRef(mode === 'create')

  const edit = useCallback(() => {
    turn.current++
    isTyping.current = true
    setMode('edit')
  }, [])

  const refreshProduct = useCallback(async () => {
    const own = ++turn.current
    try {
      const item = await loadItem(productoId!, isService)
      if (own !== turn.current) return
      setProblem(item ? undefined : 'missing')
      setLoaded(item)
      if (!item) return
      setForm(item.form)
      if (editMode) edit()
    } catch (error) {
      console.error('[useProductoLogic]', productoId, error)
      if (own === turn.current) setProblem(error as Error)
    }
  }, [productoId, isService, editMode, edit])

  // The page comes back from another one, or the user works in another store now.
  const tiendaId = useWorkplace()?.tiendaId
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: the stock is that of the store
    useCallback(() => {
      if (!isTyping.current) void refreshProduct()
    }, [refreshProduct, tiendaId]),
  )

  const isDirty = mode !== 'view' && !isSame(form, loaded?.form ?? blankForm)
  useStaysInStore(isDirty)

  const change: ChangeForm = useCallback((change) => {
    setForm((form) => ({ ...form, ...(typeof change === 'function' ? change(form) : change) }))
  }, [])

  return {
    mode,
    edit,
    loaded,
    problem,
    refreshProduct,
    isService: loaded?.isService ?? isService,
    form,
    change,
    isDirty,
    isPurchase,
    tiendaId,
    /** Another category has other subcategories and brands, and may hold no Bibles. */
    handleCategoriaChange: (selectedCategoria: string | null) =>
      change(({ attributes }) => ({
        selectedCategoria,
        selectedTipoArticulo: null,
        selectedMarca: null,
        attributes: withoutBibleFields(attributes, loaded),
      })),
  }
}

/** A variant keeps its values: its colour may bear the same key as that of a Bible. */
function withoutBibleFields(attributes: ItemForm['attributes'], loaded: LoadedItem | undefined) {
  const own = loaded?.parentProduct ? readVariantValues(attributes, loaded.context).keys : []
  const heading = fieldCategory('es_contenido_religioso')
  return Object.fromEntries(
    Object.entries(attributes).filter(([key]) => own.includes(key) || fieldCategory(key) !== heading),
  )
}
