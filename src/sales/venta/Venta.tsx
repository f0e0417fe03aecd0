import { useCallback, useRef, useState } from 'react'
import type { TextInput } from 'react-native'
import { restOfSearch, useAddToCart } from '../../cart/useAddToCart'
import { isPaymentPlan, type Movimiento } from '../../database/tables'
import { problemOfFirstAbono } from '../../ledger/plans/paymentPlan'
import { usePermissions } from '../../session/business/permissions'
import { useWorkplace } from '../../session/business/workplace'
import { attempt, confirm, IconButton, showAlert, useIsWide, useLeaveGuard } from '../../ui'
import { goBack, navigate, openMenu } from '../../ui/navigation'
import { CartHead } from './CartHead'
import { CartStep } from './CartStep'
import { CheckoutStep } from './payment/CheckoutStep'
import type { Checkout } from './payment/payment'
import { SuccessStep } from './payment/SuccessStep'
import { SaleSheets, type SheetName } from './SaleSheets'
import { isPaidNow } from './sale'
import type { GivenDiscount } from './saleDiscounts'
import type { StoredSale } from './storedSale'
import { useVentasLogic } from './useVentasLogic'

interface VentaProps {
  /** The sale to edit. Without it a new one begins. */
  stored?: StoredSale
  /** A page of the menu: it has no way back, and stays alive. */
  isMain?: boolean
  /** The next customer. */
  onNew: () => void
}

/** One sale from its first product to its ticket. */
export function Venta({ stored, isMain, onNew }: VentaProps) {
  const sale = useVentasLogic(stored)
  const { cartItems, selectedCliente, total, isEditMode, hasUnsavedChanges } = sale
  const [isPaying, setPaying] = useState(false)
  const [checkout, setCheckout] = useState<Checkout>({})
  const [saved, setSaved] = useState<Movimiento>()
  const [sheet, setSheet] = useState<SheetName>()
  const [editedDiscount, setEditedDiscount] = useState<GivenDiscount>()
  const [search, setSearch] = useState('')
  const field = useRef<TextInput>(null)
  const isWide = useIsWide()
  const { tiendaId } = useWorkplace()!
  const { productos_crear } = usePermissions()
  const isStoredPlan = !!stored && isPaymentPlan(stored.loaded.movimiento)

  const makeRoom = useCallback((text?: string) => {
    setSearch((typed) => restOfSearch(typed, text))
    setSheet((open) => (open === 'search' ? undefined : open))
    field.current?.focus()
  }, [])
  const createProduct = useCallback(() => {
    setSheet(undefined)
    navigate('Producto')
  }, [])
  const createVariant = useCallback(() => setSheet('variant'), [])
  const { add, question, ask } = useAddToCart(sale.addProduct, makeRoom)

  useLeaveGuard(
    hasUnsavedChanges && !saved,
    {
      title: '¿Descartar cambios?',
      message: 'Tienes cambios sin guardar. ¿Estás seguro de que quieres salir?',
      action: 'Salir',
    },
    { onLeave: isMain ? onNew : undefined, onBack: isPaying ? () => setPaying(false) : undefined },
  )

  const save = async () => {
    if (!cartItems.length) {
      return showAlert('Carrito vacío', 'Agrega al menos un producto antes de cobrar.')
    }
    if (!isPaidNow(sale) && !selectedCliente) {
      return showAlert('Cliente Requerido', 'Selecciona un cliente para ventas a crédito o apartado.')
    }
    const { abonoInicialMonto: monto, abonoFecha: fecha } = checkout
    const hasAbono = !isPaidNow(sale) && !isStoredPlan && monto !== undefined && monto !== 0
    const problem = hasAbono && problemOfFirstAbono(monto, total)
    if (problem) return showAlert(problem.title, problem.message)
    await attempt('No se pudo guardar la venta', async () =>
      setSaved(await sale.save(hasAbono ? { monto, fecha } : undefined)),
    )
  }

  if (saved) return <SuccessStep venta={saved} sale={sale} checkout={checkout} onNew={onNew} />

  const clear = async () => {
    const question = '¿Quieres quitar todos los artículos de la venta?'
    if (await confirm('Limpiar Carrito', question, { action: 'Limpiar', harmful: true })) sale.clear()
  }
  const addAbono = () =>
    selectedCliente
      ? navigate('AddAbonoModal', { movimientoId: stored!.loaded.movimiento.id })
      : showAlert('Atención', 'Para agregar un abono primero asigna un cliente')
  const openPromotions = (discount?: GivenDiscount) => {
    setEditedDiscount(discount)
    setSheet('promotion')
  }
  const finder = {
    ...{ tiendaId, text: search, onChangeText: setSearch, onPick: add },
    // On a phone the search closes, and its keyboard with it.
    ref: isWide ? field : undefined,
    onScan: openScanner,
    onCreateProduct: productos_crear ? createProduct : undefined,
    onCreateVariant: productos_crear ? createVariant : undefined,
  }
  return (
    <>
      {isPaying ? (
        <CheckoutStep
          sale={sale}
          checkout={checkout}
          onChange={(changes) => setCheckout((typed) => ({ ...typed, ...changes }))}
          planProblem={stored?.planProblem}
          takesFirstAbono={!isStoredPlan}
          onPickCliente={() => setSheet('cliente')}
          onBack={() => setPaying(false)}
          onConfirm={save}
        />
      ) : (
        <CartStep
          title={isEditMode ? 'Editar Venta' : 'Nueva Venta'}
          subtitle={isEditMode && hasUnsavedChanges ? 'Cambios sin guardar' : undefined}
          onBack={isMain ? undefined : goBack}
          onMenu={isMain ? openMenu : undefined}
          right={
            isEditMode ? (
              <IconButton
                icon="content-save-outline"
                label="Guardar venta"
                color="primary"
                disabled={!cartItems.length || !sale.isPriced}
                onPress={save}
              />
            ) : (
              <IconButton
                icon="trash-can-outline"
                label="Limpiar carrito"
                color="danger"
                disabled={!cartItems.length && !selectedCliente}
                onPress={clear}
              />
            )
          }
          sale={sale}
          total={total}
          onCheckout={() => setPaying(true)}
          finder={finder}
          onSearch={() => setSheet('search')}
          onEditDiscount={openPromotions}
          header={
            <CartHead
              clienteId={selectedCliente}
              onAddCliente={() => setSheet('cliente')}
              onRemoveCliente={() => sale.change({ selectedCliente: null })}
              onAddAbono={isStoredPlan ? addAbono : undefined}
              onMore={() => setSheet('options')}
            />
          }
        />
      )}
      <SaleSheets
        sale={sale}
        open={sheet}
        onOpen={(name) => (name === 'promotion' ? openPromotions() : setSheet(name))}
        onClose={() => setSheet(undefined)}
        editedDiscount={editedDiscount}
        finder={finder}
        question={question}
        onAnswered={() => ask({})}
        onAllAdded={makeRoom}
      />
    </>
  )
}

const openScanner = () => navigate('BarcodeScanner')
