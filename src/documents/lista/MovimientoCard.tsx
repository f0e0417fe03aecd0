import { formatDocumentNumber } from '../../database/tables'
import { showsCosts } from '../../ledger/documents/documentKinds'
import { formatTime24h } from '../../lib/dates'
import { usePermissions } from '../../session/business/permissions'
import { Amount, DocumentCard, Row, Text } from '../../ui'
import { bandOf, lookOf, unitsOf } from './documentLook'
import type { DocumentRow } from './documentosQueries'

interface MovimientoCardProps {
  documento: DocumentRow
  onPress: () => void
  onLongPress: () => void
}

/** A document among others: what it is, with whom, and what it came to. */
export function MovimientoCard({ documento, onPress, onLongPress }: MovimientoCardProps) {
  const { precios_compra_ver } = usePermissions()
  const { kind, title, icon, color, nobody } = lookOf(documento)
  const band = bandOf(documento)
  // What is still owed, or was cancelled, shows at the edge of the card too.
  const accent = band && ['venta', 'taller'].includes(kind) && band.color !== 'success' ? band.color : color
  const isHidden = showsCosts(kind) && !precios_compra_ver
  const party = documento.party ?? nobody
  return (
    <DocumentCard color={accent} band={band} onPress={onPress} onLongPress={onLongPress}>
      <Row
        icon={icon}
        color={accent}
        title={`${title} ${formatDocumentNumber(documento)}`}
        subtitle={[formatTime24h(documento.fecha), kind !== 'comprobacion' && party]
          .filter(Boolean)
          .join(' • ')}
        badge={
          isHidden ? (
            <Text variant="titleMedium">---</Text>
          ) : kind === 'devolucion' ? (
            <Amount value={documento.costoTotal} signed />
          ) : (
            <Amount value={documento.costoTotal} />
          )
        }
        below={
          <Text variant="bodySmall" color={kind === 'taller' ? 'primary' : 'textSecondary'}>
            {unitsOf(documento)}
          </Text>
        }
      />
    </DocumentCard>
  )
}
