import { kindOf } from '../../ledger/documents/documentKinds'
import { Card, type IconName, Text } from '../../ui'
import type { DocumentDetail } from './detalleQueries'

/** The customer, supplier or other store of a document. Nothing where none is named. */
export function PartyCard({ detail: { documento, cliente, proveedor, tienda } }: { detail: DocumentDetail }) {
  const kind = kindOf(documento)
  const [title, icon, party]: [string, IconName, typeof cliente | typeof proveedor | typeof tienda] =
    kind === 'compra'
      ? ['Proveedor', 'truck-delivery', proveedor]
      : kind === 'transferencia'
        ? ['Tienda Relacionada', 'storefront', tienda]
        : ['Cliente', 'account', cliente]
  if (!party) return null
  // People lose their names when they are deleted. A store that was closed keeps its own.
  const isNameless = party.isDeleted && kind !== 'transferencia'
  return (
    <Card title={title} icon={icon} iconColor="textSecondary" padded>
      <Text variant="titleSmall">{isNameless ? `${title} eliminado` : party.nombre}</Text>
      {!!party.telefono && (
        <Text variant="bodySmall" color="textSecondary">
          Tel: {party.telefono}
        </Text>
      )}
      {!!party.direccion && (
        <Text variant="bodySmall" color="textSecondary">
          Dir: {party.direccion}
        </Text>
      )}
    </Card>
  )
}
