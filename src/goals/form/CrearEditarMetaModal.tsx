import { MILESTONES, needsTienda, needsUsuario } from '../../database/tables'
import { toggled } from '../../lib/toggled'
import {
  AmountField,
  Card,
  FormFieldsProvider,
  FormSheet,
  type IconName,
  NumberField,
  Rows,
  Segments,
  SwitchRow,
  space,
  TextField,
  useFormFields,
  useMistakes,
} from '../../ui'
import { Choices } from './Choices'
import { useFormTexts } from './formTexts'
import { findMistakes, type MetaVentaInput } from './metaFields'
import { UnitFilters } from './UnitFilters'
import { useMetaForm } from './useMetaForm'

const AMBITOS = [
  { value: 'global', label: 'Global', icon: 'domain' },
  { value: 'tienda', label: 'Sucursal', icon: 'store' },
  { value: 'usuario', label: 'Vendedor', icon: 'account' },
  { value: 'combinada', label: 'Combinada', icon: 'account-multiple' },
] as const

const PERIODOS = [
  { value: 'diario', label: 'Diario' },
  { value: 'semanal', label: 'Semanal' },
  { value: 'mensual', label: 'Mensual' },
  { value: 'trimestral', label: 'Trimestral' },
] as const

const OBJETIVOS = [
  { value: 'monto', label: 'Monto ($)', icon: 'currency-usd' },
  { value: 'unidades', label: 'Unidades (uds)', icon: 'package-variant-closed' },
  { value: 'transacciones', label: 'Transacciones (ventas)', icon: 'receipt-text-outline' },
] as const

interface CrearEditarMetaModalProps {
  /** The goal to edit; without it the form makes a new one. */
  metaId?: string
  onClosed: () => void
}

export function CrearEditarMetaModal({ metaId, onClosed }: CrearEditarMetaModalProps) {
  const { form, fields, change, moneda, tiendas, vendedores, vendedorIds } = useMetaForm(metaId, onClosed)
  const texts = useFormTexts()
  const { fields: marked, refuse } = useMistakes(() => findMistakes(fields))
  const save = () => {
    if (!refuse()) form.save()
  }
  return (
    <FormFieldsProvider value={marked}>
      <FormSheet
        form={{ ...form, save }}
        icon={metaId ? 'trophy' : 'trophy-outline'}
        title={metaId ? 'Editar Meta de Ventas' : 'Nueva Meta de Ventas'}
        subtitle={texts.subtitle}
        action={metaId ? 'Guardar Cambios' : 'Crear Meta'}
        missing={{ title: 'No se encontró la meta', icon: 'trophy-broken' }}
      >
        <MetaFields
          isNew={!metaId}
          fields={fields}
          change={change}
          moneda={moneda}
          tiendas={tiendas}
          vendedores={vendedores}
          vendedorIds={vendedorIds}
        />
      </FormSheet>
    </FormFieldsProvider>
  )
}

interface MetaFieldsProps
  extends Pick<
    ReturnType<typeof useMetaForm>,
    'fields' | 'change' | 'moneda' | 'tiendas' | 'vendedores' | 'vendedorIds'
  > {
  isNew: boolean
}

function MetaFields(props: MetaFieldsProps) {
  const { isNew, fields, change, moneda, tiendas, vendedores, vendedorIds } = props
  const texts = useFormTexts()
  const at = useFormFields()
  const target = {
    ...at('montoObjetivo'),
    required: true,
    large: true,
    value: fields.montoObjetivo,
    onChange: (montoObjetivo: number | undefined) => change({ montoObjetivo }),
  }
  return (
    <>
      <TextField
        {...at('nombre')}
        label="Nombre de la Meta"
        required
        autoFocus={isNew}
        placeholder={texts.nombre}
        value={fields.nombre}
        onChangeText={(nombre) => change({ nombre })}
      />
      <OneOf label="Ámbito de Asignación" tabs={AMBITOS} name="tipoAmbito" fields={fields} change={change} />
      {needsTienda(fields) && (
        <Choices
          {...at('tiendaId')}
          label={texts.tienda}
          options={tiendas}
          chosen={[fields.tiendaId]}
          onPress={(tiendaId) => change({ tiendaId })}
        />
      )}
      {needsUsuario(fields) && (
        <Choices
          {...at('usuarioId')}
          label={texts.usuario}
          options={vendedores}
          chosen={vendedorIds}
          onPress={(usuarioId) => change({ usuarioId })}
        />
      )}
      <OneOf label="Período de Medición" tabs={PERIODOS} name="tipoPeriodo" fields={fields} change={change} />
      <OneOf label="Tipo de Objetivo" tabs={OBJETIVOS} name="tipoObjetivo" fields={fields} change={change} />
      {fields.tipoObjetivo === 'monto' && (
        <AmountField {...target} label={`Monto Objetivo ($ ${moneda})`} placeholder="50000" />
      )}
      {fields.tipoObjetivo === 'unidades' && (
        <>
          <NumberField {...target} label="Cantidad de Unidades Objetivo" placeholder="100" />
          <UnitFilters fields={fields} change={change} />
        </>
      )}
      {fields.tipoObjetivo === 'transacciones' && (
        <NumberField {...target} whole label="Número de Ventas Objetivo" placeholder="50" />
      )}
      <Choices
        label={texts.milestones}
        hint={texts.milestonesHint}
        options={MILESTONES.map((id) => ({ id, nombre: id === 120 ? texts.highest : `${id}%` }))}
        chosen={fields.hitosHabilitados}
        onPress={(hito) =>
          change({ hitosHabilitados: toggled(fields.hitosHabilitados, hito).sort((a, b) => a - b) })
        }
      />
      <Card>
        <Rows inset={space.l}>
          <SwitchRow
            label="Meta Recurrente (Auto-Renovable)"
            hint={texts.recurring}
            value={fields.isRepetitiva}
            onValueChange={(isRepetitiva) => change({ isRepetitiva })}
          />
          <SwitchRow
            label="Incluir Ingresos de Taller"
            hint="Suma los cobros y abonos por reparaciones técnicas al objetivo."
            value={fields.incluirTaller}
            onValueChange={(incluirTaller) => change({ incluirTaller })}
          />
          <SwitchRow
            label="Meta Activa"
            hint="Habilita el cálculo y seguimiento en tiempo real."
            value={fields.activa}
            onValueChange={(activa) => change({ activa })}
          />
        </Rows>
      </Card>
    </>
  )
}

type ChoiceName = 'tipoAmbito' | 'tipoPeriodo' | 'tipoObjetivo'

interface OneOfProps<Name extends ChoiceName> {
  label: string
  name: Name
  tabs: readonly { value: MetaVentaInput[Name]; label: string; icon?: IconName }[]
  fields: MetaVentaInput
  change: (changes: Partial<MetaVentaInput>) => void
}

const OneOf = <Name extends ChoiceName>({ label, name, tabs, fields, change }: OneOfProps<Name>) => (
  <Segments label={label} tabs={tabs} value={fields[name]} onChange={(value) => change({ [name]: value })} />
)
