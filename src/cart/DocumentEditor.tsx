import { type ComponentProps, type ReactNode, useCallback, useRef, useState } from 'react'
import type { TextInput } from 'react-native'
import type { Producto, Servicio } from '../database/tables'
import { CreateVariantModal } from '../products/newVariant/CreateVariantModal'
import { SelectVariantModal } from '../products/variants/SelectVariantModal'
import { attempt, confirm, IconButton, MainAction, showAlert, useIsWide, useLeaveGuard } from '../ui'
import { goBack, navigate } from '../ui/navigation'
import { AmountPage } from './AmountPage'
import { CartPage } from './CartPage'
import { DonePage } from './DonePage'
import type { EditorKind, EditorWords } from './editorKind'
import { SearchSheet } from './SearchSheet'
import { restOfSearch, useAddToCart } from './useAddToCart'
import { useNewProducts } from './useNewProducts'
import { whyNoGoods } from './whyNoGoods'

interface DocumentEditorProps {
  kind: EditorWords & Partial<EditorKind>
  /** Where the document belongs, whichever store is active. */
  tiendaId: string
  document: {
    isEditMode: boolean
    hasUnsavedChanges: boolean
    /** There is something to save. */
    hasLines: boolean
    /** Nothing that it needs is missing. Without it lines are enough. */
    isComplete?: boolean
    /** There is something that `clear` takes away. */
    canClear: boolean
    addProduct: (product: Producto | Servicio) => unknown
    clear: () => void
    /** Gives `false` when the user thought better of it. */
    save: () => Promise<unknown>
  }
  /** How goods are offered. */
  finder?: Pick<
    ComponentProps<typeof SearchSheet>,
    'priceOf' | 'expectsNew' | 'onlyCounted' | 'onCreateProduct'
  >
  /** Offers to add a variant to a product when nothing is found. */
  createsVariants?: boolean
  /** Over the search of a phone, and in it. */
  searchSheet?: Pick<ComponentProps<typeof SearchSheet>, 'title' | 'placeholder'>
  /** The lines, with the chips above them. `onDetails` opens the next page, `onSearch` the search. */
  cart: (onDetails: () => void, onSearch: () => void) => ReactNode
  /** Between the lines and the button. */
  summary?: ReactNode
  /** On the button below the lines, behind its word: "$720.00". Missing where the user may not know it. */
  money?: string
  /** On that button in place of "Continuar". */
  continueLabel?: string
  /** The page that follows. */
  amount?: ComponentProps<typeof AmountPage>['amount']
  details: ReactNode
  done: Omit<ComponentProps<typeof DonePage>, 'newTitle' | 'onNew'>
  onNew: () => void
}

/** A document from its first line until it is saved: goods, details, done. */
export function DocumentEditor(props: DocumentEditorProps) {
  const { kind, tiendaId, document, cart, money, continueLabel = 'Continuar' } = props
  const { searchSheet, summary, amount, details, done, onNew } = props
  const { one, newTitle, editTitle = newTitle, clearTitle, searchLabel, detailsTitle, action } = kind
  const {
    isEditMode,
    hasUnsavedChanges,
    hasLines,
    isComplete = true,
    canClear,
    addProduct,
    clear,
    save,
  } = document
  const { failure = `No se pudo guardar la ${one}.`, savedText, leave = LEAVE } = kind
  const [step, setStep] = useState<'cart' | 'details' | 'done'>('cart')
  const [isSearching, setSearching] = useState(false)
  const [isCreatingVariant, setCreatingVariant] = useState(false)
  const [search, setSearch] = useState('')
  const field = useRef<TextInput>(null)
  const isWide = useIsWide()

  const makeRoom = useCallback((text?: string) => {
    setSearch((typed) => restOfSearch(typed, text))
    setSearching(false)
    field.current?.focus()
  }, [])
  const { add, question, ask } = useAddToCart(addProduct, makeRoom, kind.refusalOf ?? whyNoGoods)
  useNewProducts(!!props.finder?.expectsNew, add)

  const letGo = useLeaveGuard(
    hasUnsavedChanges && step !== 'done',
    {
      ...leave,
      message: 'Tienes cambios sin guardar. ¿Estás seguro de que quieres salir?',
    },
    { onBack: step === 'details' ? () => setStep('cart') : undefined },
  )
  const submit = async () => {
    if (!hasLines) return showAlert('Carrito vacío', 'Agrega al menos un producto antes de guardar.')
    if (!(await attempt(failure, save))) return
    if (!isEditMode) return setStep('done')
    letGo()
    if (savedText) await showAlert('Éxito', savedText)
    goBack()
  }
  const askToClear = async () => {
    const question = kind.clearQuestion ?? `¿Quieres quitar todos los artículos de la ${one}?`
    if (await confirm(clearTitle, question, { action: 'Limpiar', harmful: true })) clear()
  }

  if (step === 'done') return <DonePage {...done} newTitle={kind.nextLabel ?? newTitle} onNew={onNew} />
  if (step === 'details') {
    return (
      <AmountPage
        title={detailsTitle}
        onBack={() => setStep('cart')}
        amount={amount}
        foot={<MainAction label={action} money={money} onPress={submit} />}
      >
        {details}
      </AmountPage>
    )
  }
  const { onCreateProduct } = props.finder ?? {}
  const finder = {
    ...props.finder,
    ...{ tiendaId, text: search, onChangeText: setSearch, onPick: add, onlyGoods: true },
    // On a phone the search closes, and its keyboard with it.
    ref: isWide ? field : undefined,
    onScan: openScanner,
    onCreateVariant: props.createsVariants
      ? () => {
          setSearching(false)
          setCreatingVariant(true)
        }
      : undefined,
  }
  return (
    <>
      <CartPage
        title={isEditMode ? editTitle : newTitle}
        subtitle={isEditMode && hasUnsavedChanges ? 'Cambios sin guardar' : undefined}
        onBack={goBack}
        right={
          isEditMode ? (
            <IconButton
              icon="content-save-outline"
              label={`Guardar ${one}`}
              color="primary"
              disabled={!hasLines || !isComplete}
              onPress={submit}
            />
          ) : (
            <IconButton
              icon="trash-can-outline"
              label={clearTitle}
              color="danger"
              disabled={!canClear}
              onPress={askToClear}
            />
          )
        }
        searchLabel={searchLabel}
        finder={finder}
        onSearch={() => setSearching(true)}
        action={
          <>
            {summary}
            <MainAction
              label={continueLabel}
              money={money}
              disabled={!hasLines || !isComplete}
              onPress={() => setStep('details')}
            />
          </>
        }
      >
        {cart(
          () => setStep('details'),
          () => (isWide ? field.current?.focus() : setSearching(true)),
        )}
      </CartPage>
      {!isWide && (
        <SearchSheet
          {...finder}
          {...searchSheet}
          visible={isSearching}
          onClose={() => setSearching(false)}
          onCreateProduct={
            onCreateProduct &&
            (() => {
              setSearching(false)
              onCreateProduct()
            })
          }
        />
      )}
      {isCreatingVariant && (
        <CreateVariantModal onVariantCreated={add} onClose={() => setCreatingVariant(false)} />
      )}
      <SelectVariantModal
        visible={!!question.parentProduct}
        parentProduct={question.parentProduct}
        activeStoreId={tiendaId}
        searchQuery={search}
        onSelectVariant={add}
        onSelectAllVariants={(variants) => {
          for (const variant of variants) addProduct(variant)
          makeRoom()
        }}
        onClose={() => ask({})}
      />
    </>
  )
}

const LEAVE = { title: 'Descartar cambios', action: 'Salir' }

const openScanner = () => navigate('BarcodeScanner')
