import { StyleSheet, View } from 'react-native'
import type { PromocionConfig } from '../../database/tables'
import { startOfDay } from '../../lib/dates'
import { usePermissions } from '../../session/business/permissions'
import { useCloudNow } from '../../session/useCloudNow'
import {
  askToRemove,
  attempt,
  Card,
  EditableRow,
  ListScreen,
  MainAction,
  RoundButton,
  Row,
  Rows,
  SwitchRow,
  space,
  Text,
} from '../../ui'
import { openMenu } from '../../ui/navigation'
import { hasEnded } from './evaluatePromotion'
import { PromocionEditor } from './PromocionEditor'
import { deletePromocion, switchPromocion } from './promocionesService'
import { toFields } from './promocionFields'
import { generateRuleSummary, isWithoutGoods, type Names } from './ruleSummary'
import { usePromocionesLogic } from './usePromocionesLogic'

/** The promotions of the shop, and the editor for one of them. */
export function PromocionesScreen() {
  const { promociones, targetNames, editor, setEditor } = usePromocionesLogic()
  const { productos_editar } = usePermissions()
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
            {productos_editar && (
              <Text color="textSecondary">
                Configura descuentos automáticos y manuales basados en reglas.
              </Text>
            )}
          </View>
        )
      }
      empty={{
        icon: 'tag-multiple-outline',
        title: 'No tienes promociones',
        ...(productos_editar && {
          text: 'Crea promociones para aplicar descuentos automáticos en caja.',
          children: <MainAction icon="plus" label="Crear Promoción" onPress={() => setEditor({})} />,
        }),
      }}
      floating={
        hasAny && productos_editar && <RoundButton label="Crear Promoción" onPress={() => setEditor({})} />
      }
      renderItem={(rule) => (
        <RuleCard
          rule={rule}
          names={targetNames}
          onEdit={productos_editar ? () => setEditor({ id: rule.id }) : undefined}
        />
      )}
    />
  )
}

interface RuleCardProps {
  rule: PromocionConfig
  names: Names
  /** Left out for users who may only read it. */
  onEdit?: () => void
}

function RuleCard({ rule, names, onEdit }: RuleCardProps) {
  const today = useCloudNow(startOfDay)
  const isAuto = rule.applyType === 'auto'
  const kind = {
    icon: isAuto ? 'robot-outline' : 'gesture-tap',
    color: isAuto ? 'primary' : 'orangeWarning',
  } as const
  const label = isAuto ? 'Automática' : 'Manual'
  const state = stateOf(rule, names, today)
  return (
    <Card>
      <Rows inset={16}>
        <EditableRow
          title={rule.name}
          subtitle={generateRuleSummary(toFields(rule), names)}
          onEdit={onEdit}
          onDelete={onEdit && (() => askToDelete(rule))}
        />
        {onEdit ? (
          <SwitchRow
            {...kind}
            label={label}
            hint={state}
            value={rule.isActive}
            onValueChange={(isActive) =>
              attempt('No se pudo cambiar la promoción.', () => switchPromocion(rule.id, isActive))
            }
          />
        ) : (
          <Row {...kind} title={label} subtitle={state} />
        )}
      </Rows>
    </Card>
  )
}

/** Whether a promotion applies now, and if it doesn't, why. */
function stateOf(rule: PromocionConfig, names: Names, now: number): string {
  if (!rule.isActive) return 'Inactiva'
  if (isWithoutGoods(toFields(rule), names)) return 'Sin efecto'
  return hasEnded(rule, now) ? 'Terminada' : 'Activa'
}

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
