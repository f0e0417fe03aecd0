import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  Card,
  Chip,
  DateField,
  Notice,
  NumberField,
  Segments,
  SwitchRow,
  space,
  Text,
  TextField,
} from '../../ui'
import { useNames } from './promocionesQueries'
import type { PromocionFields } from './promocionFields'
import { generateRuleSummary } from './ruleSummary'
import { Picker, TargetPicker } from './TargetPicker'
import { useClientHits } from './useHits'

interface BlockProps {
  fields: PromocionFields
  change: (changes: Partial<PromocionFields>) => void
}

export function PromocionForm({ fields, change }: BlockProps) {
  const names = useNames([...fields.condTargets, ...fields.rewardTargets, ...fields.clienteIds])
  return (
    <>
      <Block title="BLOQUE 1: Información General">
        <TextField
          label="Nombre de la Promoción"
          required
          placeholder="Ej: 2x1 en Fundas"
          value={fields.name}
          onChangeText={(name) => change({ name })}
        />
        <Segments
          label="Tipo de Aplicación"
          tabs={[
            { value: 'auto', label: 'Automática', icon: 'robot-outline' },
            { value: 'manual', label: 'Manual (En Venta)', icon: 'gesture-tap' },
          ]}
          value={fields.applyType}
          onChange={(applyType) => change({ applyType })}
        />
        <Toggle label="Estado Activo" value={fields.isActive} onChange={(isActive) => change({ isActive })} />
      </Block>

      <Block title="BLOQUE 2: Condición (Compra)" hint="Si el cliente compra...">
        <NumberField
          label="Cantidad"
          whole
          value={fields.condQty}
          onChange={(condQty) => change({ condQty })}
        />
        <TargetPicker
          label="Tipo"
          type={fields.condType}
          targets={fields.condTargets}
          names={names}
          none="Aplica a cualquier elemento (por defecto)"
          onChange={(condType, condTargets) => change({ condType, condTargets })}
        />
      </Block>

      <Block title="BLOQUE 3: Recompensa (Obtiene)" hint="El cliente obtiene...">
        <NumberField
          label="Cantidad"
          whole
          value={fields.rewardQty}
          onChange={(rewardQty) => change({ rewardQty })}
        />
        <Segments
          label="Beneficio"
          tabs={[
            { value: 'free', label: 'Gratis' },
            { value: 'percentage', label: 'Descuento %' },
          ]}
          value={fields.rewardBenefit}
          onChange={(rewardBenefit) => change({ rewardBenefit })}
        />
        {fields.rewardBenefit === 'percentage' && (
          <NumberField
            label="Porcentaje de Descuento (%)"
            placeholder="Ej: 50"
            value={fields.rewardValue}
            onChange={(rewardValue) => change({ rewardValue })}
            error={(fields.rewardValue ?? 0) > 100 ? 'Va de 0 a 100.' : undefined}
          />
        )}
        <TargetPicker
          label="Tipo de Recompensa"
          type={fields.rewardType}
          targets={fields.rewardTargets}
          names={names}
          none={
            fields.rewardType === fields.condType
              ? 'Aplica al mismo tipo seleccionado (por defecto)'
              : 'Aplica a cualquier elemento (por defecto)'
          }
          onChange={(rewardType, rewardTargets) => change({ rewardType, rewardTargets })}
        />
      </Block>

      <Block title="BLOQUE 4: Vigencia Temporal">
        <Toggle
          label="Limitar su uso a ciertas fechas"
          value={fields.limitedDates}
          onChange={(limitedDates) => change({ limitedDates })}
        />
        {fields.limitedDates && (
          <>
            <DateField
              label="Fecha de Inicio"
              value={fields.startDate}
              onChange={(startDate) => change({ startDate })}
            />
            <DateField
              label="Fecha de Finalización"
              placeholder="Sin Finalización"
              value={fields.endDate}
              onChange={(endDate) => change({ endDate })}
              onClear={() => change({ endDate: undefined })}
            />
          </>
        )}
      </Block>

      <Block title="BLOQUE 5: Condiciones Adicionales">
        <Clients fields={fields} change={change} names={names} />
        <Weekdays fields={fields} change={change} />
        <Toggle label="Limitar a cierta lista de precios (Próximamente)" value={false} />
      </Block>

      <Block title="BLOQUE 6: Regla Generada">
        <Notice color="primary" icon="information-outline">
          {generateRuleSummary(
            { ...fields, condQty: fields.condQty || 1, rewardQty: fields.rewardQty || 1 },
            names,
          )}
        </Notice>
      </Block>
    </>
  )
}

function Clients({ fields, change, names }: BlockProps & { names: ReturnType<typeof useNames> }) {
  const { limitToRegisteredClients, areClientsChosen, clienteIds } = fields
  const [search, setSearch] = useState('')
  const hits = useClientHits(search)
  return (
    <>
      <Toggle
        label="Limitar a ciertos clientes"
        value={limitToRegisteredClients}
        onChange={(limits) =>
          change({
            limitToRegisteredClients: limits,
            ...(!limits && { areClientsChosen: false, clienteIds: [] }),
          })
        }
      />
      {limitToRegisteredClients && (
        <Segments
          aria-label="Clientes"
          tabs={[
            { value: 'all', label: 'Solo clientes registrados' },
            { value: 'some', label: 'Clientes específicos' },
          ]}
          value={areClientsChosen ? 'some' : 'all'}
          onChange={(value) =>
            change(
              value === 'some' ? { areClientsChosen: true } : { areClientsChosen: false, clienteIds: [] },
            )
          }
        />
      )}
      {limitToRegisteredClients && areClientsChosen && (
        <Picker
          label="Buscar Cliente"
          placeholder="Ej: Rosa..."
          search={search}
          onSearch={setSearch}
          hits={hits}
          onPick={({ id }) => {
            if (!clienteIds.includes(id)) change({ clienteIds: [...clienteIds, id] })
            setSearch('')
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

function Weekdays({ fields, change }: BlockProps) {
  const { limitDaysOfWeek, daysOfWeek } = fields
  const toggle = (day: number) =>
    change({
      daysOfWeek: daysOfWeek.includes(day)
        ? daysOfWeek.filter((chosen) => chosen !== day)
        : [...daysOfWeek, day].sort(),
    })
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
              <Chip key={name} label={name} selected={daysOfWeek.includes(day)} onPress={() => toggle(day)} />
            ))}
          </View>
        </>
      )}
    </>
  )
}

const Block = ({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) => (
  <Card title={title} padded style={styles.block}>
    {hint && <Text color="textSecondary">{hint}</Text>}
    {children}
  </Card>
)

const Toggle = ({
  label,
  value,
  onChange,
}: {
  label: string
  value: boolean
  /** Missing on what can't be chosen yet. */
  onChange?: (value: boolean) => void
}) => (
  <View style={styles.toggle}>
    <SwitchRow
      label={label}
      value={value}
      onValueChange={(value) => onChange?.(value)}
      disabled={!onChange}
    />
  </View>
)

const styles = StyleSheet.create({
  block: { gap: space.m },
  // The row brings its own margin.
  toggle: { marginHorizontal: -space.l },
  days: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
})
