import { ScrollView, StyleSheet } from 'react-native'
import { costFor } from '../../cart/averageCost'
import { ChosenParty } from '../../cart/ChosenParty'
import { DocumentEditor } from '../../cart/DocumentEditor'
import { DonePage } from '../../cart/DonePage'
import { useEditor } from '../../cart/useEditor'
import { cloudNow } from '../../database/cloud/cloudTime'
import { formatDate } from '../../lib/dates'
import { formatMoney } from '../../lib/money'
import { formatUnits } from '../../lib/quantities'
import { usePermissions } from '../../session/business/permissions'
import { Card, Divider, Fact, Facts, Filters, space, TextField } from '../../ui'
import { BatchList } from './BatchList'
import { FABRICACION } from './fabricacion'
import { type Section, useFabricacionLogic } from './useFabricacionLogic'

/** One batch from its first product until it is saved. */
export function FabricacionEditor({ onNew }: { onNew: () => void }) {
  const fabricacion = useFabricacionLogic()
  const { insumos, cartItems, activeSection, used, total, totalQuantity, tiendaNombre } = fabricacion
  const { precios_compra_ver: seesCosts } = usePermissions()
  const isInput = activeSection === 'inputs'
  const kind = isInput ? { ...FABRICACION, searchLabel: 'Buscar insumo...' } : FABRICACION
  const consumed = `${formatUnits(used.units)}${seesCosts ? ` (${formatMoney(used.value)})` : ''}`
  const made = `${formatUnits(totalQuantity)} (${formatMoney(total)})`
  const editor = useEditor({ kind, tiendaId: fabricacion.tiendaId, document: fabricacion, onNew })
  const listOf = (section: Section) => ({
    isActive: activeSection === section,
    onAdd: () => {
      fabricacion.setActiveSection(section)
      editor.openSearch()
    },
  })
  return (
    <DocumentEditor
      editor={editor}
      finder={{ priceOf: isInput ? costFor(seesCosts) : undefined }}
      searchSheet={{
        title: isInput ? 'Agregar Insumo' : 'Agregar Resultado',
        placeholder: kind.searchLabel,
      }}
      items={[...insumos, ...cartItems]}
      cart={
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.lists}>
          <Filters>
            <ChosenParty icon="store-outline" nombre={tiendaNombre} label="Origen / Destino" />
          </Filters>
          <BatchList
            {...listOf('inputs')}
            {...fabricacion.ofInsumos}
            title="1. Insumos / Componentes (A Consumir)"
            addLabel="Agregar Insumo"
            items={insumos}
            empty="No se han agregado insumos."
          />
          <Divider />
          <BatchList
            {...listOf('outputs')}
            title="2. Productos Fabricados (A Obtener)"
            addLabel="Agregar Resultado"
            items={cartItems}
            empty="No se han agregado productos fabricados."
            setManualQuantity={fabricacion.setManualQuantity}
            removeProduct={fabricacion.removeProduct}
          />
        </ScrollView>
      }
      summary={
        <Facts>
          <Fact label="Consumo Insumos" value={consumed} />
          <Fact label="Fabricado" value={made} color="success" />
        </Facts>
      }
      continueLabel="Continuar a Confirmación"
      amount={{ label: 'VALOR DE PRODUCCIÓN', amount: total }}
      details={
        <>
          <Card padded>
            <Facts>
              <Fact label="Tienda / Ubicación" value={tiendaNombre} />
              <Fact label="Insumos Consumidos" value={consumed} />
              <Fact label="Resultados Producidos" value={made} color="success" />
              <Fact label="Fecha" value={formatDate(cloudNow())} />
            </Facts>
          </Card>
          <TextField
            label="Notas de Fabricación"
            placeholder="Escribe comentarios sobre este lote de fabricación..."
            value={fabricacion.comments}
            onChangeText={(comments) => fabricacion.change({ comments })}
            multiline
            numberOfLines={4}
          />
        </>
      }
      done={
        <DonePage
          kind={kind}
          title="¡Fabricación Exitosa!"
          text="El lote de fabricación se ha registrado y el stock ha sido actualizado."
          facts={
            <>
              <Fact label="Productos Fabricados" value={`+${formatUnits(totalQuantity)}`} color="success" />
              <Fact label="Insumos Consumidos" value={`-${formatUnits(used.units)}`} color="danger" />
              <Fact label="Ubicación" value={tiendaNombre} />
            </>
          }
          onNew={onNew}
        />
      }
    />
  )
}

const styles = StyleSheet.create({
  lists: { gap: space.l, padding: space.l },
})
