import { StyleSheet } from 'react-native'
import { explainUnsent } from '../../session/sync/push/explainUnsent'
import { useUnsent } from '../../session/sync/push/useUnsent'
import { countChanges } from '../../session/sync/syncProblems'
import { Icon, space, Text, Touch } from '../../ui'

/** Tells at the foot of the menu whether all changes of this device have reached the cloud. */
export function SyncStatus({ isReachable }: { isReachable: boolean }) {
  const unsent = useUnsent()
  const { isRead, waiting, refused, isStuck, error } = unsent
  const isWrong = refused > 0 || isStuck
  const icon = waiting || !isRead ? 'cloud-upload-outline' : 'cloud-check-outline'
  const color = isWrong ? 'danger' : 'textSecondary'
  return (
    <Touch onPress={() => explainUnsent(unsent)} tabIndex={isReachable ? 0 : -1} style={styles.status}>
      <Icon name={isWrong ? 'cloud-alert' : error ? 'cloud-off-outline' : icon} size={20} color={color} />
      <Text variant="bodySmall" color={color}>
        {waiting
          ? `${countChanges(waiting)} por enviar`
          : error
            ? 'Sin sincronizar'
            : isRead
              ? 'Todo enviado'
              : '…'}
      </Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  status: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 44,
    paddingHorizontal: space.xl,
  },
})
