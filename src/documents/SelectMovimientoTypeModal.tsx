import { StyleSheet, View } from 'react-native'
import { type Permission, usePermissions } from '../session/business/permissions'
import { useTallerActive } from '../session/business/useTallerActive'
import { Circle, type ColorName, type IconName, radius, Sheet, space, Text, Touch, useTheme } from '../ui'
import { navigate, useSheetRoute } from '../ui/navigation'

interface DocumentKind {
  label: string
  route:
    | 'NuevoReciboTaller'
    | 'NuevaVenta'
    | 'Devolucion'
    | 'Compras'
    | 'Transferencias'
    | 'Comprobaciones'
    | 'Fabricacion'
  icon: IconName
  color: ColorName
  /** Without it whoever runs a workshop may. */
  permission?: Permission
}

const KINDS: DocumentKind[] = [
  { label: 'Recibo de Taller', route: 'NuevoReciboTaller', icon: 'tools', color: 'textSecondary' },
  {
    label: 'Venta',
    route: 'NuevaVenta',
    icon: 'cart-outline',
    color: 'success',
    permission: 'ventas_crear',
  },
  {
    label: 'Devolución',
    route: 'Devolucion',
    icon: 'backup-restore',
    color: 'danger',
    permission: 'devoluciones_crear',
  },
  {
    label: 'Compra',
    route: 'Compras',
    icon: 'package-variant-closed',
    color: 'primary',
    permission: 'compras_crear',
  },
  {
    label: 'Transferencia',
    route: 'Transferencias',
    icon: 'swap-horizontal',
    color: 'purpleVibrant',
    permission: 'transferencias_crear',
  },
  {
    label: 'Comprobación de Stock',
    route: 'Comprobaciones',
    icon: 'clipboard-check-outline',
    color: 'orangeWarning',
    permission: 'comprobaciones_crear',
  },
  {
    label: 'Fabricar Producto',
    route: 'Fabricacion',
    icon: 'hammer-wrench',
    color: 'blueVibrant',
    permission: 'fabricaciones_crear',
  },
]

/** The way to each new document that the user may make. */
export function SelectMovimientoTypeModal() {
  const { close, sheet } = useSheetRoute()
  const { colors } = useTheme()
  const permissions = usePermissions()
  const isTallerActive = useTallerActive()
  const kinds = KINDS.filter(({ permission }) => (permission ? permissions[permission] : isTallerActive))
  return (
    <Sheet
      {...sheet}
      icon="swap-horizontal-bold"
      title="Nuevo Movimiento"
      subtitle="Selecciona la operación que deseas realizar"
    >
      <View style={styles.grid}>
        {kinds.map(({ label, route, icon, color }) => (
          <Touch
            key={route}
            aria-label={label}
            onPress={async () => {
              await close()
              navigate(route)
            }}
            style={[styles.tile, { backgroundColor: colors.background }]}
          >
            <Circle icon={icon} color={color} size={44} />
            <Text variant="titleSmall" style={styles.label}>
              {label}
            </Text>
          </Touch>
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m },
  tile: {
    flexGrow: 1,
    flexBasis: '40%',
    alignItems: 'center',
    gap: space.s,
    padding: space.l,
    borderRadius: radius.card,
  },
  label: { textAlign: 'center' },
})
