import { Fragment, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLive } from '../../../database'
import { queryCatalogue } from '../../../inventory/catalogue/queryCatalogue'
import { formatMoney } from '../../../lib/money'
import { usePermissions } from '../../../session/business/permissions'
import {
  attempt,
  Card,
  Divider,
  Icon,
  IconButton,
  QuantityField,
  Row,
  SearchField,
  SelectField,
  space,
  Text,
  useSettled,
} from '../../../ui'
import { InView } from '../../../ui/pages/InView'
import { costOfAny, type KitComponent } from '../kitForm'
import type { CrearKitLogic } from '../useCrearKitLogic'

/** The search shows at most so many hits. */
const SHOWN = 15

interface KitContentsProps {
  logic: CrearKitLogic
  readOnly: boolean
}

/** What a kit is made of, and a search for more. */
export function KitContents({ logic, readOnly }: KitContentsProps) {
  const { components } = logic.form
  return (
    <Card title="Contenido del Kit" padded>
      <View style={styles.contents}>
        {!readOnly && <ComponentSearch components={components} onPick={logic.addComponent} />}
        {!components.length && (
          <View style={styles.none}>
            <Icon name="package-variant" size={40} color="textSecondary" />
            <Text variant="bodyMedium" color="textSecondary" style={styles.centered}>
              No hay componentes agregados. Usa el buscador superior para agregar productos al kit.
            </Text>
          </View>
        )}
        {components.map((component, index) => (
          <Fragment key={component.id}>
            {index > 0 && <Divider />}
            <ComponentFields
              component={component}
              onChange={(changes) => logic.updateComponent(component.id, changes)}
              onRemove={() => logic.removeComponent(component.id)}
              readOnly={readOnly}
            />
          </Fragment>
        ))}
      </View>
    </Card>
  )
}

interface ComponentSearchProps {
  components: readonly KitComponent[]
  onPick: CrearKitLogic['addComponent']
}

/** Kits can't hold kits, and a variant is chosen below its product. */
function ComponentSearch({ components, onPick }: ComponentSearchProps) {
  const { precios_compra_ver } = usePermissions()
  const [text, setText] = useState('')
  const sought = useSettled(text).trim()
  const { data } = useLive(
    text.trim() && sought
      ? queryCatalogue({ text: sought, tiendaId: null, kits: false, limit: SHOWN })
      : undefined,
    { keep: true },
  )
  return (
    <>
      <SearchField value={text} onChangeText={setText} placeholder="Buscar producto para agregar..." />
      {!!text.trim() && data && (
        <InView style={styles.results}>
          {!data.length && (
            <Text variant="bodyMedium" color="textSecondary" style={styles.centered}>
              No se encontraron productos
            </Text>
          )}
          {data.map(({ producto }, index) => (
            <Fragment key={producto.id}>
              {index > 0 && <Divider />}
              <Row
                icon={components.some((other) => other.producto.id === producto.id) ? 'check' : 'plus'}
                title={producto.nombre}
                subtitle={`SKU: ${producto.codigoBarras || 'S/C'}${
                  precios_compra_ver ? ` | Costo: ${formatMoney(producto.precioCompraPromedio ?? 0)}` : ''
                }`}
                onPress={() =>
                  attempt('No se pudo agregar el producto.', async () => {
                    // Somebody may be typing the next one already.
                    if (await onPick(producto, text)) setText((latest) => (latest === text ? '' : latest))
                  })
                }
              />
            </Fragment>
          ))}
        </InView>
      )}
    </>
  )
}

interface ComponentFieldsProps {
  component: KitComponent
  onChange: (changes: Partial<KitComponent>) => void
  onRemove: () => void
  readOnly: boolean
}

function ComponentFields({ component, onChange, onRemove, readOnly }: ComponentFieldsProps) {
  const { precios_compra_ver } = usePermissions()
  const { producto, variantsList, selectedVariantId, cantidad } = component
  const { nombre, isDeleted } = producto
  return (
    <View style={styles.component}>
      <View style={styles.head}>
        <View style={styles.grow}>
          <Text variant="titleSmall">{nombre}</Text>
          {isDeleted ? (
            <Text variant="bodySmall" color="danger">
              Este producto ya no existe. Quítalo del kit.
            </Text>
          ) : (
            precios_compra_ver && (
              <Text variant="bodySmall" color="textSecondary">
                Costo Ref: {formatMoney(costOfAny(component))}
              </Text>
            )
          )}
        </View>
        {!readOnly && (
          <IconButton icon="trash-can-outline" label={`Quitar ${nombre}`} color="danger" onPress={onRemove} />
        )}
      </View>
      {variantsList.length > 0 && (
        <SelectField<string | null>
          label="Variante requerida:"
          placeholder="Elige otra variante"
          options={[
            { value: null, label: 'Cualquier Variante (Elegir en POS)' },
            ...variantsList.map(({ id, nombre, attributesSummary }) => ({
              value: id,
              label: attributesSummary || nombre,
            })),
          ]}
          value={selectedVariantId}
          onChange={(selectedVariantId) => onChange({ selectedVariantId })}
          disabled={readOnly}
        />
      )}
      <View style={styles.quantity}>
        <Text variant="labelMedium" style={styles.grow}>
          Cantidad en el kit:
        </Text>
        {readOnly ? (
          <Text variant="titleMedium">{cantidad}</Text>
        ) : (
          <QuantityField
            label={`Cantidad de ${nombre}`}
            value={cantidad}
            min={1}
            onChange={(cantidad) => onChange({ cantidad })}
          />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  contents: { gap: space.l },
  none: { alignItems: 'center', gap: space.m, padding: space.xl },
  centered: { textAlign: 'center' },
  results: { marginVertical: -space.s },
  component: { gap: space.m },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s, marginRight: -space.m },
  grow: { flex: 1 },
  quantity: { flexDirection: 'row', alignItems: 'center', gap: space.m },
})
