import { StyleSheet, View } from 'react-native'
import { toggled } from '../../lib/toggled'
import { Chip, Segments, space, Text } from '../../ui'
import type { PromocionFields } from './promocionFields'
import type { Names } from './ruleSummary'
import { Picker, type SearchProps } from './TargetPicker'
import { Toggle } from './Toggle'
import { useClientHits } from './useHits'

export interface FieldsProps {
  fields: PromocionFields
  change: (changes: Partial<PromocionFields>) => void
}

interface ClientLimitProps extends FieldsProps, SearchProps {
  names: Names
}

/** Limits a promotion to registered customers, or to some of them. */
export function ClientLimit({ fields, change, names, search, onSearch, ref, error }: ClientLimitProps) {
  const { limitToRegisteredClients, areClientsChosen, clienteIds } = fields
  const hits = useClientHits(search)
  return (
    <>
      <Toggle
        label="Limitar a ciertos clientes"
        value={limitToRegisteredClients}
        onChange={(limits) => {
          onSearch('')
          change({
            limitToRegisteredClients: limits,
            ...(!limits && { areClientsChosen: false, clienteIds: [] }),
          })
        }}
      />
      {limitToRegisteredClients && (
        <Segments
          aria-label="Clientes"
          tabs={[
            { value: 'all', label: 'Solo clientes registrados' },
            { value: 'some', label: 'Clientes específicos' },
          ]}
          value={areClientsChosen ? 'some' : 'all'}
          onChange={(value) => {
            onSearch('')
            change(
              value === 'some' ? { areClientsChosen: true } : { areClientsChosen: false, clienteIds: [] },
            )
          }}
        />
      )}
      {limitToRegisteredClients && areClientsChosen && (
        <Picker
          label="Buscar Cliente"
          placeholder="Ej: Rosa..."
          search={search}
          onSearch={onSearch}
          ref={ref}
          error={error}
          kind="cliente"
          hits={hits}
          onPick={({ id }) => {
            if (!clienteIds.includes(id)) change({ clienteIds: [...clienteIds, id] })
            onSearch('')
          }}
          chosen={clienteIds}
          names={names}
          onRemove={(id) => {
            const left = clienteIds.filter((chosen) => chosen !== id)
            change({ clienteIds: left, areClientsChosen: left.length > 0 })
          }}
          none="Busca y asocia clientes de tu base de datos"
        />
      )}
    </>
  )
}

const DAYS = ['Domingo', 'Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado']

/** Limits a promotion to some days of the week. */
export function WeekdayLimit({ fields, change }: FieldsProps) {
  const { limitDaysOfWeek, daysOfWeek } = fields
  return (
    <>
      <Toggle
        label="Limitar a ciertos días de la semana"
        value={limitDaysOfWeek}
        onChange={(limits) => change({ limitDaysOfWeek: limits, ...(!limits && { daysOfWeek: [] }) })}
      />
      {limitDaysOfWeek && (
        <>
          <Text variant="labelMedium">Selecciona los días permitidos</Text>
          <View style={styles.days} role="group" aria-label="Selecciona los días permitidos">
            {DAYS.map((name, day) => (
              <Chip
                key={name}
                label={name}
                selected={daysOfWeek.includes(day)}
                onPress={() => change({ daysOfWeek: toggled(daysOfWeek, day).sort() })}
              />
            ))}
          </View>
        </>
      )}
    </>
  )
}

const styles = StyleSheet.create({ days: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s } })
