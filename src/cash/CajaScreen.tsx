import { type ComponentProps, useState } from 'react'
import type { CajaAjuste } from '../database/tables'
import { Allowed } from '../session/business/Allowed'
import { useHasRight } from '../session/business/permissions'
import { IconButton, ListScreen, MainAction, Screen, Tabs, Unread } from '../ui'
import { navigate, openMenu } from '../ui/navigation'
import { TILL_RIGHTS } from './cajaService'
import { AjusteSheet, emptyAjuste } from './components/AjusteSheet'
import { AjustesCard } from './components/AjustesCard'
import { CorteCard } from './components/CorteCard'
import { FondoSheet } from './components/FondoSheet'
import { MoveMoney } from './components/MoveMoney'
import { TurnoCard } from './components/TurnoCard'
import { CorteWizard } from './corte/CorteWizard'
import { RecalculoCajaModal } from './recalculo/RecalculoCajaModal'
import { useRecalculo } from './recalculo/useRecalculo'
import { useCajaLogic } from './useCajaLogic'

const tabs = [
  { value: 'actual', label: 'Turno Actual' },
  { value: 'historial', label: 'Historial' },
] as const

/** The cash drawer of the active store. */
export const CajaScreen = () => (
  <Allowed title="Caja" inStore>
    <Caja />
  </Allowed>
)

function Caja() {
  const [tab, setTab] = useState<(typeof tabs)[number]['value']>('actual')
  const { activeStoreName, turno, error, retry, ...caja } = useCajaLogic({ withCortes: tab === 'historial' })
  const [sheet, setSheet] = useState<CajaAjuste['tipo'] | 'fondo' | 'corte'>()
  const [ajuste, setAjuste] = useState(emptyAjuste)
  const recalculo = useRecalculo()
  const canMoveMoney = useHasRight(...TILL_RIGHTS)
  const close = () => setSheet(undefined)
  const page: Pick<ComponentProps<typeof Screen>, 'onTitlePress' | 'onMenu' | 'right' | 'tabs'> & {
    title: string
    tabTitle: string
  } = {
    title: activeStoreName ?? 'Cargando...',
    tabTitle: 'Caja',
    onTitlePress: () => navigate('SwitchStoreModal'),
    onMenu: openMenu,
    right: (
      <IconButton
        icon="calculator-variant-outline"
        label="Recalcular caja"
        color="primary"
        onPress={recalculo.handlePressRecalcular}
      />
    ),
    tabs: <Tabs tabs={tabs} value={tab} onChange={setTab} />,
  }
  if (!turno) {
    return (
      <Screen {...page} scroll={false}>
        <Unread error={error} onRetry={retry} />
      </Screen>
    )
  }
  return (
    <>
      {tab === 'actual' ? (
        <Screen {...page}>
          <TurnoCard turno={turno} onAddFondo={canMoveMoney ? () => setSheet('fondo') : undefined} />
          {canMoveMoney && <MoveMoney onPress={setSheet} />}
          <AjustesCard ajustes={caja.cajaAjustes} onMore={caja.showMoreAjustes} />
          {canMoveMoney && (
            <MainAction icon="scale-balance" label="Hacer Corte de Caja" onPress={() => setSheet('corte')} />
          )}
        </Screen>
      ) : (
        <ListScreen
          {...page}
          read={caja.cortesHistoricos}
          topKey={turno.tiendaId}
          cards
          empty={{
            icon: 'archive-outline',
            title: `No hay cortes de caja registrados para ${activeStoreName ?? 'esta sucursal'}.`,
          }}
          renderItem={(corte) => <CorteCard corte={corte} />}
        />
      )}
      {(sheet === 'ingreso' || sheet === 'egreso') && (
        <AjusteSheet
          tipo={sheet}
          draft={ajuste}
          onChange={setAjuste}
          efectivoEsperado={turno.efectivoEsperado}
          onClosed={close}
        />
      )}
      {sheet === 'fondo' && <FondoSheet onClosed={close} />}
      {sheet === 'corte' && <CorteWizard efectivoEsperado={turno.efectivoEsperado} onClosed={close} />}
      <RecalculoCajaModal {...recalculo.modal} />
    </>
  )
}
