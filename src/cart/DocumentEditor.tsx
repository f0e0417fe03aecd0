import type { ComponentProps, ReactElement, ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { CreateVariantModal } from '../products/newVariant/CreateVariantModal'
import { IconButton, MainAction, space, useIsWide } from '../ui'
import { goBack, navigate, openMenu } from '../ui/navigation'
import { AmountPage } from './AmountPage'
import { CartPage } from './CartPage'
import { GoodsQuestion } from './GoodsQuestion'
import { ScanNotices } from './ScanNotices'
import { SearchSheet } from './SearchSheet'
import type { Editor } from './useEditor'

interface DocumentEditorProps {
  editor: Editor
  /** How goods are offered. */
  finder?: Pick<ComponentProps<typeof SearchSheet>, 'priceOf' | 'onlyCounted' | 'onCreateProduct'>
  /** Offers to add a variant to a product when nothing is found. */
  createsVariants?: boolean
  /** Over the search of a phone, and in it. */
  searchSheet?: Pick<ComponentProps<typeof SearchSheet>, 'title' | 'placeholder'>
  /** The lines, with the chips above them. */
  cart: ReactNode
  /** Between the lines and the button. */
  summary?: ReactNode
  /** On the button below the lines, behind its word: "$720.00". Missing where the user may not know it. */
  money?: string
  /** On that button in place of "Continuar". */
  continueLabel?: string
  /** The page that follows. */
  amount?: ComponentProps<typeof AmountPage>['amount']
  details: ReactNode
  /** What is different about the button that saves. */
  submit?: Partial<ComponentProps<typeof MainAction>>
  /** The last page, most often a `DonePage`. */
  done: ReactElement
}

/** A document from its first line until it is saved: goods, details, done. */
export function DocumentEditor(props: DocumentEditorProps) {
  const { editor, createsVariants, searchSheet, cart, summary, money, amount, details, submit, done } = props
  const { continueLabel = 'Continuar' } = props
  const { kind, tiendaId, document, step, search, add, closeSheet } = editor
  const isWide = useIsWide()
  if (step === 'done') return done

  const { onCreateProduct } = props.finder ?? {}
  const finder = {
    ...props.finder,
    tiendaId,
    text: search,
    onChangeText: editor.setSearch,
    onPick: add,
    onlyGoods: !kind.takesAll,
    expectsNew: kind.expectsNew,
    ref: editor.field,
    onScan: openScanner,
    onCode: editor.scanned.scan,
    onCreateVariant: createsVariants ? editor.createVariant : undefined,
    onCreateProduct:
      onCreateProduct &&
      (() => {
        closeSheet()
        onCreateProduct()
      }),
  }
  const { hasLines, isComplete = true, isPriced = true } = document
  const isReady = hasLines && isComplete
  return (
    <>
      {step === 'details' ? (
        <AmountPage
          title={kind.detailsTitle}
          onBack={editor.backToCart}
          amount={amount}
          foot={
            <MainAction
              label={kind.action}
              money={money}
              busy={!isPriced || editor.isSaving}
              onPress={editor.submit}
              {...submit}
            />
          }
        >
          <ScanNotices scanned={editor.scanned} />
          {details}
        </AmountPage>
      ) : (
        <CartPage
          {...headerOf(editor, isReady && isPriced)}
          searchLabel={kind.searchLabel}
          finder={finder}
          onSearch={editor.openSearch}
          action={
            <>
              {summary}
              <MainAction
                label={continueLabel}
                money={money}
                disabled={!isReady}
                busy={!isPriced && hasLines}
                onPress={editor.openDetails}
              />
            </>
          }
        >
          <ScanNotices scanned={editor.scanned} style={isWide ? styles.wide : styles.narrow} />
          {cart}
        </CartPage>
      )}
      {!isWide && (
        <SearchSheet
          {...finder}
          {...searchSheet}
          notice={<ScanNotices scanned={editor.scanned} inSheet />}
          visible={editor.sheet === 'search'}
          onClose={closeSheet}
        />
      )}
      {editor.sheet === 'variant' && <CreateVariantModal onVariantCreated={add} onClose={closeSheet} />}
      <GoodsQuestion {...editor} addProduct={document.addProduct} onAllAdded={editor.makeRoom} />
    </>
  )
}

/** Over the lines. What is stored can be saved from here; what is new can be cleared. */
function headerOf({ kind, tiendaNombre, document, isMain, submit, askToClear }: Editor, canSave: boolean) {
  const { one, newTitle, editTitle = newTitle, clearTitle } = kind
  const { isEditMode, hasUnsavedChanges, canClear } = document
  return {
    title: isEditMode ? editTitle : newTitle,
    subtitle:
      [tiendaNombre, hasUnsavedChanges && 'Cambios sin guardar'].filter(Boolean).join(' · ') || undefined,
    onBack: isMain ? undefined : goBack,
    onMenu: isMain ? openMenu : undefined,
    right: isEditMode ? (
      <IconButton
        icon="content-save-outline"
        label={`Guardar ${one}`}
        color="primary"
        disabled={!canSave}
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
    ),
  }
}

const openScanner = () => navigate('BarcodeScanner')

// As far from the edges as what lies below.
const styles = StyleSheet.create({
  narrow: { paddingTop: space.l, paddingHorizontal: space.l },
  wide: { paddingTop: space.xl, paddingHorizontal: space.xl },
})
