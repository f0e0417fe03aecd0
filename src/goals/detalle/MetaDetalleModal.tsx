import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { db } from '../../database'
import { useReadOnce } from '../../database/live/useReadOnce'
import { usePermissions } from '../../session/business/permissions'
import { useAllowedStores } from '../../session/tiendas/tiendasQueries'
import { bold, Row, Sheet, space, Text, tabular, Unread, useIsWide } from '../../ui'
import { List } from '../../ui/lists/List'
import { useSheet } from '../../ui/navigation'
import type { Meta } from '../useMetasVentasLogic'
import { type DetalleRow, detalleSections } from './detalleSections'
import { fetchDetallesMeta } from './fetchDetallesMeta'
import { MetaSummary } from './MetaSummary'
import { TableLine, toTables } from './tables'

interface MetaDetalleModalProps extends Meta {
  onClosed: () => void
}

/** How far a goal has come, and by which sales, instalments and returns. */
export function MetaDetalleModal({ meta, progreso, isResult, onClosed }: MetaDetalleModalProps) {
  const { sheet } = useSheet(onClosed)
  const height = useWindowDimensions().height * 0.85 - 100
  const { ventas_ver, isOwner } = usePermissions()
  const stores = useAllowedStores()
  const tiendaIds = isOwner ? undefined : stores.data?.map(({ id }) => id)
  const isKnown = ventas_ver && (isOwner || !!tiendaIds)
  const { data, error, retry } = useReadOnce(`meta ${meta.id} ${isKnown} ${tiendaIds}`, async () =>
    isKnown ? fetchDetallesMeta(db, meta, tiendaIds) : undefined,
  )
  const isWide = useIsWide()
  const summary = <MetaSummary meta={meta} progreso={progreso} isResult={isResult} />
  const header = data && (
    <>
      {summary}
      {!data.ventas.length && <Text color="textSecondary">Sin ventas en este período.</Text>}
    </>
  )
  return (
    <Sheet {...sheet} tables icon="trophy" title={meta.nombre} subtitle="Detalle de progreso" scroll={false}>
      <View style={{ height }}>
        {!ventas_ver ? (
          <View style={styles.summary}>
            {summary}
            <Text color="textSecondary">No tienes permiso para ver las ventas de esta meta.</Text>
          </View>
        ) : !data ? (
          <>
            <View style={styles.summary}>{summary}</View>
            <Unread error={error} onRetry={retry} loading="Cargando movimientos..." />
          </>
        ) : isWide ? (
          <List
            sections={toTables(detalleSections(data))}
            inset={0}
            full
            margin={20}
            header={header}
            renderItem={(row) => <TableLine row={row} />}
          />
        ) : (
          <List
            sections={detalleSections(data)}
            inset={space.l}
            header={header}
            renderItem={(row) => <RecordRow row={row} />}
          />
        )}
      </View>
    </Sheet>
  )
}

const RecordRow = ({ row: { title, subtitle, value, color } }: { row: DetalleRow }) => (
  <Row
    title={title}
    subtitle={subtitle}
    right={
      <Text variant="titleSmall" color={color} style={[bold, tabular]}>
        {value}
      </Text>
    }
  />
)

const styles = StyleSheet.create({ summary: { padding: space.l } })
