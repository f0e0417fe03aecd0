import { type ComponentProps, type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { Producto } from '../../database/tables'
import { SelectVariantModal } from '../../products/variants/SelectVariantModal'
import { Badge, Card, Chip, Row, Rows, SearchField, Segments, space, Text } from '../../ui'
import { InView } from '../../ui/pages/InView'
import { PromoVariantOptionModal } from './PromoVariantOptionModal'
import { type Names, nameOf } from './ruleSummary'
import { type Hit, type TargetType, useHits } from './useHits'

const TYPES = [
  { value: 'product', label: 'Producto' },
  { value: 'brand', label: 'Marca' },
  { value: 'category', label: 'Categoría' },
] as const

/** A search whose text the form knows: it isn't saved while one is there. */
export interface SearchProps extends Pick<ComponentProps<typeof SearchField>, 'ref'> {
  search: string
  onSearch: (text: string) => void
  error?: string
}

interface TargetPickerProps extends SearchProps {
  label: string
  type: TargetType
  targets: string[]
  names: Names
  /** Shown while nothing is chosen. */
  none: string
  onChange: (type: TargetType, targets: string[]) => void
}

/** The products, brands or categories that one side of a promotion is about. */
export function TargetPicker(props: TargetPickerProps) {
  const { label, type, targets, names, none, onChange, search, onSearch, ref, error } = props
  /** A product with variants that was picked: the user is asked whether all of them are meant. */
  const [variantChoice, setVariantChoice] = useState<Hit>()
  const [parent, setParent] = useState<Producto>()
  const add = (ids: string[]) => {
    onChange(type, [...targets, ...ids.filter((id) => !targets.includes(id))])
    onSearch('')
  }
  const pick = (hit: Hit) => (hit.producto ? setVariantChoice(hit) : add([hit.id]))
  return (
    <>
      <Segments
        label={label}
        tabs={TYPES}
        value={type}
        onChange={(next) => {
          onSearch('')
          onChange(next, [])
        }}
      />
      <Picker
        label={`Buscar ${type === 'product' ? 'Producto/Servicio' : TYPES.find(({ value }) => value === type)?.label}`}
        search={search}
        onSearch={onSearch}
        ref={ref}
        error={error}
        kind={type}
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

interface PickerProps extends SearchProps {
  label: string
  placeholder?: string
  hits: Hit[]
  onPick: (hit: Hit) => void
  chosen: string[]
  names: Names
  /** What kind of records are chosen. */
  kind: Parameters<typeof nameOf>[2]
  onRemove: (id: string) => void
  none: ReactNode
}

/** A search field with its hits, and the list of what was picked. */
export function Picker(props: PickerProps) {
  const { label, placeholder = 'Escribe para buscar...', search, onSearch, hits, onPick } = props
  const { chosen, names, kind, onRemove, none, ref, error } = props
  return (
    <View style={styles.picker}>
      <Text variant="labelMedium">{label}</Text>
      <SearchField
        ref={ref}
        value={search}
        onChangeText={onSearch}
        placeholder={placeholder}
        aria-label={label}
      />
      {(error || hits.length > 0) && (
        <InView style={styles.picker}>
          {error && (
            <Text variant="bodySmall" color="danger">
              {error}
            </Text>
          )}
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
        </InView>
      )}
      {chosen.length ? (
        <View style={styles.tags}>
          {chosen.map((id) => (
            <Chip
              key={id}
              icon="close"
              label={nameOf(id, names, kind)}
              selected
              onPress={() => onRemove(id)}
            />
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
