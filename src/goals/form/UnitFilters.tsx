import { StyleSheet } from 'react-native'
import { useLive } from '../../database'
import type { ClassName } from '../../inventory/clasificacion/classes'
import { queryClasses } from '../../inventory/clasificacion/classQueries'
import { toggled } from '../../lib/toggled'
import { openBusiness } from '../../session/business/workplace'
import { Card, space, Text, Unread } from '../../ui'
import { Choices } from './Choices'
import { useFormTexts } from './formTexts'
import type { MetaVentaInput } from './metaFields'
import { ProductFilter } from './ProductFilter'

const CLASSES = [
  { name: 'categorias', table: 'categorias', label: 'Por Categoría:' },
  { name: 'tiposArticulo', table: 'tipos', label: 'Por Subcategoría / Tipo:' },
  { name: 'marcas', table: 'marcas', label: 'Por Marca:' },
] as const

interface UnitFiltersProps {
  fields: MetaVentaInput
  change: (changes: Partial<MetaVentaInput>) => void
}

/** Which goods a goal in units counts. */
export function UnitFilters({ fields, change }: UnitFiltersProps) {
  const texts = useFormTexts()
  return (
    <Card
      title="Filtros de Productos / Categorías (Opcional)"
      icon="filter-variant"
      padded
      style={styles.card}
    >
      <Text variant="bodySmall" color="textSecondary">
        {texts.filters}
      </Text>
      {CLASSES.map(({ name, table, label }) => (
        <ClassFilter
          key={name}
          table={table}
          label={label}
          chosen={fields[name]}
          onChange={(ids) => change({ [name]: ids })}
        />
      ))}
      <ProductFilter chosen={fields.productos} onChange={(productos) => change({ productos })} />
    </Card>
  )
}

interface ClassFilterProps {
  table: ClassName
  label: string
  chosen: string[]
  onChange: (ids: string[]) => void
}

function ClassFilter({ table, label, chosen, onChange }: ClassFilterProps) {
  const { data, error, retry } = useLive(queryClasses(table, openBusiness()))
  if (error && !data) return <Unread error={error} onRetry={retry} />
  if (!data?.length) return null
  return (
    <Choices label={label} options={data} chosen={chosen} onPress={(id) => onChange(toggled(chosen, id))} />
  )
}

const styles = StyleSheet.create({ card: { gap: space.m } })
