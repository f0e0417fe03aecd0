import { StyleSheet, View } from 'react-native'
import type { PromocionConfig } from '../../database/tables'
import {
  askToRemove,
  attempt,
  Card,
  EditableRow,
  ListScreen,
  MainAction,
  RoundButton,
  Rows,
  SwitchRow,
  space,
  Text,
} from '../../ui'
import { openMenu } from '../../ui/navigation'
import { PromocionEditor } from './PromocionEditor'
import { deletePromocion, switchPromocion } from './promocionesService'
import { toFields } from './promocionFields'
import { generateRuleSummary, isWithoutGoods, type Names } from './ruleSummary'
import { usePromocionesLogic } from './usePromocionesLogic'

/** The promotions of the shop, and the editor for one of them. */
export function PromocionesScreen() {
  const { promociones, targetNames, editor, setEditor } = usePromocionesLogic()
  if (editor) return <PromocionEditor id={editor.id} onClose={() => setEditor(undefined)} />
  const hasAny = !!promociones.data?.length
  return (
    <ListScreen
      title="Promociones"
      onMenu={openMenu}
      read={promociones}
      cards
      header={
        hasAny && (
          <View style={styles.head}>
            <Text variant="titleMedium" role="heading">
              Tus Promociones Inteligentes
            </Text>
            <Text color="textSecondary">Configura descuentos automáticos y manuales basados en reglas.</Text>
          </View>
        )
      }
      empty={{
        icon: 'tag-multiple-outline',
        title: 'No tienes promociones',
        text: 'Crea promociones para aplicar descuentos automáticos en caja.',
        children: <MainAction icon="plus" label="Crear Promoción" onPress={() => setEditor({})} />,
      }}
      floating={hasAny && <RoundButton label="Crear Promoción" onPress={() => setEditor({})} />}
      renderItem={(rule) => (
        <RuleCard rule={rule} names={targetNames} onEdit={() => setEditor({ id: rule.id })} />
      )}
    />
  )
}

interface RuleCardProps {
  rule: PromocionConfig
  names: Names
  onEdit: () => void
}

const RuleCard = ({ rule, names, onEdit }: RuleCardProps) => (
  <Card>
    <Rows inset={16}>
      <EditableRow
        title={rule.name}
        subtitle={generateRuleSummary(toFields(rule), names)}
        onEdit={onEdit}
        onDelete={() => askToDelete(rule)}
      />
      <SwitchRow
        icon={rule.applyType === 'auto' ? 'robot-outline' : 'gesture-tap'}
        color={rule.applyType === 'auto' ? 'primary' : 'orangeWarning'}
        label={rule.applyType === 'auto' ? 'Automática' : 'Manual'}
        hint={!rule.isActive ? 'Inactiva' : isWithoutGoods(toFields(rule), names) ? 'Sin efecto' : 'Activa'}
        value={rule.isActive}
        onValueChange={(isActive) =>
          attempt('No se pudo cambiar la promoción.', () => switchPromocion(rule.id, isActive))
        }
      />
    </Rows>
  </Card>
)

const askToDelete = ({ id, name }: PromocionConfig) =>
  askToRemove(
    {
      title: 'Eliminar Promoción',
      question: `¿Estás seguro de que deseas eliminar la promoción "${name}"?`,
      failure: 'No se pudo eliminar la promoción.',
    },
    () => deletePromocion(id),
  )

const styles = StyleSheet.create({ head: { gap: space.xs } })
