import { useCallback } from 'react'
import { averageCost } from '../../cart/averageCost'
import { CartList } from '../../cart/CartList'
import { ChosenParty } from '../../cart/ChosenParty'
import { DocumentEditor } from '../../cart/DocumentEditor'
import { DonePage } from '../../cart/DonePage'
import { useEditor } from '../../cart/useEditor'
import { cloudNow } from '../../database/cloud/cloudTime'
import { formatDate } from '../../lib/dates'
import { formatMoney } from '../../lib/money'
import { formatUnits } from '../../lib/quantities'
import { counted } from '../../lib/text'
import { Card, Chip, Fact, Facts, Filters, TextField } from '../../ui'
import { CountCard } from './CountCard'
import { COMPROBACION, type CountItem, type StoredComprobacion, shownPrice } from './comprobacion'
import { useComprobacionesLogic } from './useComprobacionesLogic'

interface ComprobacionEditorProps {
  /** The stock check to edit. Without it a new one begins. */
  stored?: StoredComprobacion
  onNew: () => void
}

/** One stock check from the first shelf until it is saved. */
export function ComprobacionEditor({ stored, onNew }: ComprobacionEditorProps) {
  const comprobacion = useComprobacionesLogic(stored)
  const { cartItems, tiendaNombre, seesCosts, setCount, keepFirstMoment, removeProduct } = comprobacion
  const { expectedUnits, expectedValue, countedUnits, countedValue, difference } = comprobacion
  const draw = useCallback(
    (item: CountItem, isOneLine: boolean) => (
      <CountCard
        item={item}
        isWide={isOneLine}
        price={shownPrice(item, seesCosts)}
        onCount={setCount}
        onNotRecounted={keepFirstMoment}
        onRemove={removeProduct}
      />
    ),
    [seesCosts, setCount, keepFirstMoment, removeProduct],
  )
  const editor = useEditor({
    kind: COMPROBACION,
    tiendaId: comprobacion.tiendaId,
    document: comprobacion,
    onNew,
  })
  const signed = `${difference > 0 ? '+' : ''}${formatMoney(difference)}`
  const flow = difference < 0 ? 'danger' : difference > 0 ? 'success' : undefined
  return (
    <DocumentEditor
      editor={editor}
      finder={{ priceOf: seesCosts ? averageCost : undefined, onlyCounted: true }}
      items={cartItems}
      cart={
        <CartList
          items={cartItems}
          renderItem={draw}
          inView={editor.present}
          header={
            <Filters>
              <ChosenParty icon="store-outline" nombre={tiendaNombre} label="Ubicación" />
              <Chip
                icon="clipboard-text-outline"
                label="Detalles de Conteo"
                disabled={!cartItems.length}
                onPress={editor.openDetails}
              />
            </Filters>
          }
          empty={{
            icon: 'clipboard-check-outline',
            title: 'Sin productos cargados',
            text: 'Busca o escanea artículos para realizar la comprobación de stock',
          }}
        />
      }
      continueLabel={`Continuar (${counted(countedUnits, 'artículo', 'artículos')})`}
      amount={{
        label: `DIFERENCIA NETA DE VALOR${seesCosts ? '' : ' (A PRECIO DE VENTA)'}`,
        amount: difference,
        signed: true,
      }}
      details={
        <>
          <Card padded>
            <Facts>
              <Fact label="Ubicación" value={tiendaNombre} />
              <Fact
                label="Fecha de Conteo"
                value={formatDate(stored?.loaded.movimiento.fecha ?? cloudNow())}
              />
            </Facts>
          </Card>
          <Card title="Resumen del Inventario" padded>
            <Facts>
              <Fact
                label="Total Esperado (Sist):"
                value={formatUnits(expectedUnits)}
                note={formatMoney(expectedValue)}
              />
              <Fact
                label="Total Contado (Físico):"
                value={formatUnits(countedUnits)}
                note={formatMoney(countedValue)}
              />
            </Facts>
          </Card>
          <TextField
            label="Notas y Comentarios"
            placeholder="Escribe comentarios sobre las discrepancias encontradas..."
            value={comprobacion.comments}
            onChangeText={(comments) => comprobacion.change({ comments })}
            multiline
            numberOfLines={4}
          />
        </>
      }
      done={
        <DonePage
          kind={COMPROBACION}
          title="¡Inventario Comprobado!"
          text="El arqueo de stock se guardó correctamente."
          facts={
            <>
              <Fact label="Diferencia de valor" value={signed} color={flow} />
              <Fact label="Ubicación" value={tiendaNombre} />
              <Fact label="Artículos Contados" value={formatUnits(countedUnits)} />
              <Fact label="Artículos Esperados" value={formatUnits(expectedUnits)} />
            </>
          }
          onNew={onNew}
        />
      }
    />
  )
}
