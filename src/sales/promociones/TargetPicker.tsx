import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { Producto } from '../../database/tables'
import { SelectVariantModal } from '../../products/variants/SelectVariantModal'
import { Badge, Card, Chip, Row, Rows, SearchField, Segments, space, Text } from '../../ui'
import { PromoVariantOptionModal } from './PromoVariantOptionModal'
import type { Names } from './ruleSummary'
import { type Hit, type TargetType, useHits } from './useHits'

const TYPES = [
  { value: 'product', label: 'Producto' },
  { value: 'brand', label: 'Marca' },
  { value: 'category', label: 'Categoría' },
] as const

interface TargetPickerProps {
  label: string
  type: TargetType
  targets: string[]
  names: Names
  /** Shown while nothing is chosen. */
  none: string
  onChange: (type: TargetType, targets: string[]) => void
}

/** The products, brands or categories that one side of a promotion is about. */
export function TargetPicker({ label, type, targets, names, none, onChange }: TargetPickerProps) {
  const [search, setSearch] = useState('')
  /** A product with variants that was picked: the user is asked whether all of them are meant. */
  const [variantChoice, setVariantChoice] = useState<Hit>()
  const [parent, setParent] = useState<Producto>()
  const add = (ids: string[]) => {
    onChange(type, [...targets, ...ids.filter((id) => !targets.includes(id))])
    setSearch('')
  }
  const pick = (hit: Hit) => (hit.producto ? setVariantChoice(hit) : add([hit.id]))
  return (
    <>
      <Segments
        label={label}
        tabs={TYPES}
        value={type}
        onChange={(next) => {
          setSearch('')
          onChange(next, [])
        }}
      />
      <Picker
        label={`Buscar ${type === 'product' ? 'Producto/Servicio' : TYPES.find(({ value }) => value === type)?.label}`}
        search={search}
        onSearch={setSearch}
        hits={useHits(type, search)}
        onPick={pick}
        chosen={targets}
        names={names}
        onRemove={(id) =>
          onChange(
            type,
            targets.filter((target) => target !== id),
          )
        }
        none={none}
      />
      <PromoVariantOptionModal
        visible={!!variantChoice}
        productName={variantChoice?.nombre ?? ''}
        onApplyAll={() => {
          add([variantChoice!.id])
          setVariantChoice(undefined)
        }}
        onSelectSpecific={() => {
          setParent(variantChoice!.producto)
          setVariantChoice(undefined)
        }}
        onClose={() => setVariantChoice(undefined)}
      />
      <SelectVariantModal
        visible={!!parent}
        parentProduct={parent}
        searchQuery={search}
        onSelectVariant={({ id }) => add([id])}
        onSelectAllVariants={(variants) => add(variants.map(({ id }) => id))}
        onClose={() => setParent(undefined)}
      />
    </>
  )
}

interface PickerProps {
  label: string
  placeholder?: string
  search: string
  onSearch: (text: string) => void
  hits: Hit[]
  onPick: (hit: Hit) => void
  chosen: string[]
  names: Names
  onRemove: (id: string) => void
  none: ReactNode
}

/** A search field with its hits, and the list of what was picked. */
export function Picker(props: PickerProps) {
  const { label, placeholder = 'Escribe para buscar...', search, onSearch, hits, onPick } = props
  const { chosen, names, onRemove, none } = props
  return (
    <View style={styles.picker}>
      <Text variant="labelMedium">{label}</Text>
      <SearchField value={search} onChangeText={onSearch} placeholder={placeholder} aria-label={label} />
      {hits.length > 0 && (
        <Card>
          <ScrollView style={styles.hits} nestedScrollEnabled keyboardShouldPersistTaps="handled">
            <Rows inset={space.l}>
              {hits.map((hit) => (
                <Row
                  key={hit.id}
                  title={hit.nombre}
                  subtitle={hit.detalle}
                  right={<Badge label={hit.kind} />}
                  onPress={() => onPick(hit)}
                />
              ))}
            </Rows>
          </ScrollView>
        </Card>
      )}
      {chosen.length ? (
        <View style={styles.tags}>
          {chosen.map((id) => (
            <Chip key={id} icon="close" label={names.get(id) ?? id} selected onPress={() => onRemove(id)} />
          ))}
        </View>
      ) : (
        <Text variant="bodySmall" color="textSecondary">
          {none}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { gap: space.s },
  hits: { maxHeight: 260 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
})
