import { StyleSheet, View } from 'react-native'
import type { ClassRow } from '../../inventory/clasificacion/classQueries'
import { byName } from '../../lib/text'
import { FilterChoice, Section, space } from '../../ui'
import type { ReabastecimientoFilters } from './readReabastecimiento'

interface ClassFiltersProps {
  categories?: ClassRow[]
  tiposArticulo?: ClassRow[]
  marcas?: ClassRow[]
  filters: ReabastecimientoFilters
  onChange: (filters: ReabastecimientoFilters) => void
}

/** Narrows a report to a category, and then to what that category has. */
export function ClassFilters({ categories, tiposArticulo, marcas, filters, onChange }: ClassFiltersProps) {
  const { categoriaId, tipoArticuloId, marcaId } = filters
  return (
    <>
      <ClassChoice
        label="Categoría"
        classes={categories}
        value={categoriaId}
        onChange={(categoriaId) => onChange({ categoriaId })}
      />
      <ClassChoice
        label="Subcategoría"
        classes={tiposArticulo}
        value={tipoArticuloId}
        onChange={(tipoArticuloId) => onChange({ ...filters, tipoArticuloId })}
      />
      <ClassChoice
        label="Marca"
        classes={marcas}
        value={marcaId}
        onChange={(marcaId) => onChange({ ...filters, marcaId })}
      />
    </>
  )
}

interface ClassChoiceProps {
  label: string
  classes: ClassRow[] | undefined
  value?: string
  onChange: (id: string | undefined) => void
}

function ClassChoice({ label, classes, value, onChange }: ClassChoiceProps) {
  if (!classes?.length) return null
  const choices = [...classes].sort(byName).map(({ id, nombre }) => [id, nombre] as const)
  return (
    <View style={styles.choice}>
      <Section>{label}</Section>
      <FilterChoice
        label={label}
        choices={[[undefined, 'Todas'], ...choices]}
        value={value}
        onChange={onChange}
      />
    </View>
  )
}

const styles = StyleSheet.create({ choice: { gap: space.xs } })
