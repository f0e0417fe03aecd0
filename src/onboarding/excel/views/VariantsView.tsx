import { StyleSheet, View } from 'react-native'
import type { VariantGroupSuggestion } from '../../../inventory/variantDetection'
import { counted } from '../../../lib/text'
import { Amount, Badge, Card, Divider, SecondAction, space, Text, Touch, useTones } from '../../../ui'
import type { ImportRow } from '../file/importRows'
import { useExcelImporter } from '../useExcelImporter'
import { Paged } from './Paged'
import { PhaseTitle } from './PhaseTitle'

export function VariantsView() {
  const { variantSuggestions, toggleAllVariantGroups, toggleVariantGroup } = useExcelImporter()
  return (
    <>
      <PhaseTitle
        icon="creation"
        color="purpleVibrant"
        title="Agrupación de Variantes Sugerida"
        text="Detectamos productos nuevos que comparten características similares y podrían organizarse como un solo producto con variantes (por color, talla, etc.)."
      />
      <View style={styles.all}>
        <SecondAction
          label="Agrupar todos"
          color="purpleVibrant"
          onPress={() => toggleAllVariantGroups(true)}
          style={styles.half}
        />
        <SecondAction
          label="Crear como separados"
          color="textSecondary"
          onPress={() => toggleAllVariantGroups(false)}
          style={styles.half}
        />
      </View>
      <Paged items={variantSuggestions}>
        {(shown) =>
          shown.map((group) => (
            <Group key={group.id} group={group} onToggle={() => toggleVariantGroup(group.id)} />
          ))
        }
      </Paged>
    </>
  )
}

interface GroupProps {
  group: VariantGroupSuggestion<ImportRow>
  onToggle: () => void
}

function Group({ group, onToggle }: GroupProps) {
  const { parentId, commonBaseName, suggestedAttributeName, enabled, items } = group
  const { purpleVibrant } = useTones()
  return (
    <Card
      padded
      style={[
        styles.group,
        enabled ? { borderColor: purpleVibrant.ink } : { borderColor: 'transparent', opacity: 0.6 },
      ]}
    >
      <View style={styles.head}>
        <View style={styles.names}>
          <Text variant="titleMedium">{commonBaseName}</Text>
          <Badge
            icon="label-outline"
            color="purpleVibrant"
            label={`Atributo: ${suggestedAttributeName} (${counted(items.length, 'opción', 'opciones')})`}
          />
          {parentId && (
            <Text variant="bodySmall" color="textSecondary">
              Se agrega al producto que ya tienes.
            </Text>
          )}
        </View>
        <Touch
          role="switch"
          aria-checked={enabled}
          aria-label={`Agrupar ${commonBaseName}`}
          onPress={onToggle}
          style={styles.switch}
        >
          <Badge
            icon={enabled ? 'check' : 'close'}
            label={enabled ? 'Agrupar' : 'Separar'}
            color={enabled ? 'purpleVibrant' : 'textSecondary'}
          />
        </Touch>
      </View>
      <Divider />
      <Paged items={items} size={5}>
        {(shown) =>
          shown.map(({ variantValue, row }) => (
            <View key={row.fila} style={styles.item}>
              <Badge label={variantValue} />
              <Text variant="bodySmall" color="textSecondary" numberOfLines={1} style={styles.name}>
                {row.nombre}
              </Text>
              <Amount value={row.precioPublico ?? 0} variant="titleSmall" />
            </View>
          ))
        }
      </Paged>
    </Card>
  )
}

const styles = StyleSheet.create({
  all: { flexDirection: 'row', gap: space.s },
  half: { flex: 1 },
  group: { gap: space.m, borderWidth: 2 },
  head: { flexDirection: 'row', gap: space.s },
  names: { flex: 1, gap: space.xs },
  switch: { justifyContent: 'center', minWidth: 44, minHeight: 44 },
  item: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  name: { flex: 1 },
})
