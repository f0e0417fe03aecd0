import type { ComponentProps } from 'react'
import { useActiveStoreLabel } from '../../session/tiendas/tiendasQueries'
import { ListScreen, Text } from '../../ui'
import { PlanCard } from './PlanCard'
import type { usePlanesDePagoLogic } from './usePlanesDePagoLogic'

interface PlanListProps
  extends Pick<ComponentProps<typeof ListScreen>, 'onBack' | 'onMenu' | 'right' | 'filters'> {
  title: string
  heading: string
  /** Shown when the store has no plans at all. */
  none: string
  logic: Pick<ReturnType<typeof usePlanesDePagoLogic>, 'planes' | 'hasNone' | 'otherStoreOf' | 'search'>
}

export const PlanList = ({
  heading,
  none,
  logic: { planes, hasNone, otherStoreOf, search },
  ...page
}: PlanListProps) => (
  <ListScreen
    {...page}
    subtitle={useActiveStoreLabel()}
    search={search}
    header={
      <Text variant="titleMedium" role="heading">
        {heading}
      </Text>
    }
    read={planes}
    empty={
      search.value.trim()
        ? { icon: 'magnify', title: 'No se encontraron cuentas' }
        : hasNone
          ? { icon: 'credit-card-clock-outline', title: none }
          : undefined
    }
    cards
    renderItem={(plan) => <PlanCard plan={plan} tienda={otherStoreOf(plan)} />}
  />
)
