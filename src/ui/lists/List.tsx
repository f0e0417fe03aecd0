import { FlashList, type FlashListRef } from '@shopify/flash-list'
import { type ComponentProps, type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import { type NativeScrollEvent, type NativeSyntheticEvent, Platform, StyleSheet, View } from 'react-native'
import type { Action } from '../forms/useOnce'
import { COLUMN, radius, space, useIsWide } from '../look/measures'
import { SurfaceContext, useSurface } from '../look/surface'
import { Empty, Unread } from '../pages/states'
import { Divider } from '../parts/Divider'
import { Text } from '../parts/Text'
import { ListCell } from './ListCell'
import { useSteadyRows } from './useSteadyRows'

interface ListSection<Item> {
  title: string
  items: readonly Item[]
}

export interface ListProps<Item> {
  /**
   * The result of `useLive` or `useLivePage`. The next properties replace single parts of it, `items` for filtered
   * ones.
   */
  read?: { data?: readonly Item[]; error?: Error; retry?: Action; onEndReached?: () => void }
  /** Undefined until they are read. */
  items?: readonly Item[]
  /** In place of `items`: groups below headings. */
  sections?: readonly ListSection<Item>[]
  /** Why they could not be read. */
  error?: Error
  onRetry?: Action
  /** Below the spinner: "Cargando documentos...". */
  loading?: string
  /**
   * Shown when there is nothing: what is missing, or that the search found nothing. Without it the list stays blank.
   */
  empty?: ComponentProps<typeof Empty>
  renderItem: (item: Item) => ReactNode
  /** Tells the items apart; by their `id` unless it says otherwise. */
  keyOf?: (item: Item) => string
  /** Each item is a `Card` of its own. Without it all are `Row`s of one card. */
  cards?: boolean
  /** Where the lines between rows start. */
  inset?: number
  /** The number of cards beside each other. Cards with `flexGrow: 1` are as high as their neighbours. */
  columns?: number
  /**
   * Whether a card takes the whole width. Give a new function only when its answers change: the list is laid out anew.
   */
  isFullWidth?: (item: Item) => boolean
  /** Scrolls with the items: totals, notices. */
  header?: ReactNode
  footer?: ReactNode
  /** Called when the last items come into view, to read more. */
  onEndReached?: () => void
  onRefresh?: () => void
  refreshing?: boolean
  /** A new value, like another search, filter or store, brings the list back to its top. */
  topKey?: unknown
  /** Uses the whole width of a wide window instead of one readable column. */
  full?: boolean
  /** Free room above the first item, and below the last. */
  top?: number
  bottom?: number
  onScroll?: (event: NativeSyntheticEvent<NativeScrollEvent>) => void
  /** Left and right of the items; a page's margin unless it says otherwise. */
  margin?: number
}

/** A heading, or a line of items (mostly one) and its place among those that share a card. */
type Entry<Item> =
  | { key: string; heading: string }
  | { key: string; heading?: undefined; line: Item[]; isFirst: boolean; isLast: boolean }

/**
 * The number of items that are drawn before the list gets the rest. It estimates the height of the others by them.
 * Without that a jump far down a long list ends on an empty page.
 */
const MEASURED = 50

/** The kind of an entry. The list reuses the views of one kind for each other, and expects them to be equally high. */
const typeOf = <Item,>(entry: Entry<Item>) => {
  if (entry.heading !== undefined) return 'heading'
  return entry.isFirst || entry.isLast ? 'edge' : 'item'
}

const idOf = (item: unknown) => String((item as { id: unknown }).id)

type Arrangement<Item> = Pick<ListProps<Item>, 'columns' | 'isFullWidth'>

function toLines<Item>(items: readonly Item[], { columns = 1, isFullWidth }: Arrangement<Item>): Item[][] {
  if (columns === 1) return items.map((item) => [item])
  const lines: Item[][] = []
  let hasRoom = false
  for (const item of items) {
    const isFull = isFullWidth?.(item)
    if (hasRoom && !isFull) lines.at(-1)!.push(item)
    else lines.push([item])
    hasRoom = !isFull && lines.at(-1)!.length < columns
  }
  return lines
}

const toEntries = <Item,>(
  sections: readonly ListSection<Item>[],
  keyOf: (item: Item) => string,
  arrangement: Arrangement<Item>,
): Entry<Item>[] =>
  sections.flatMap(({ title, items }, section) => [
    ...(title && items.length ? [{ key: `heading ${section}`, heading: title }] : []),
    ...toLines(items, arrangement).map((line, index, lines) => ({
      key: line.map(keyOf).join(),
      line,
      isFirst: index === 0,
      isLast: index === lines.length - 1,
    })),
  ])

/**
 * Any number of items, of which only those in view are drawn. Reading, failed and empty are each shown as themselves.
 * Pages take `ListScreen`; this one is for sheets and panels.
 */
export function List<Item>({ read, ...given }: ListProps<Item>) {
  const props = { error: read?.error, onRetry: read?.retry, onEndReached: read?.onEndReached, ...given }
  const { items = read?.data, sections, error, onRetry, loading, keyOf = idOf, columns, isFullWidth } = props
  const entries = useMemo(
    () =>
      (items || sections) &&
      toEntries(sections ?? [{ title: '', items: items! }], keyOf, { columns, isFullWidth }),
    [items, sections, keyOf, columns, isFullWidth],
  )
  if (!entries) {
    return (
      <View style={[styles.unread, { paddingTop: props.top }]}>
        <Unread error={error} onRetry={onRetry} loading={loading} />
      </View>
    )
  }
  // A new component when the first rows arrive: the heights measured in the empty list are wrong for them.
  return <Entries key={entries.length ? 'rows' : 'empty'} {...props} entries={entries} />
}

function Entries<Item>(props: ListProps<Item> & { entries: Entry<Item>[] }) {
  const { entries, empty, renderItem, cards, inset, columns = 1, isFullWidth, header, footer } = props
  const { keyOf = idOf, onEndReached, onRefresh, refreshing, topKey, full, top, bottom, onScroll } = props
  const isWide = useIsWide()
  const { margin = isWide ? space.xl : space.l } = props
  const gap = isWide ? space.l : space.m
  const list = useRef<FlashListRef<Entry<Item>>>(null)
  const [isMeasured, setMeasured] = useState(false)
  const keepRowsSteady = useSteadyRows(list, entries)

  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the change of this value that counts
  useEffect(() => list.current?.scrollToOffset({ offset: 0, animated: false }), [topKey])

  const draw = ({ item: entry }: { item: Entry<Item> }) => {
    // The views of rows that have gone are handed to rows that come. The key keeps what a row remembers, like an amount
    // half typed, from turning up in another one.
    if (entry.heading !== undefined) {
      return (
        <Text key={entry.key} variant="titleMedium" role="heading" style={styles.heading}>
          {entry.heading}
        </Text>
      )
    }
    const { key, line, isFirst, isLast } = entry
    if (!cards)
      return (
        <SharedCard
          key={key}
          isFirst={isFirst}
          isLast={isLast}
          inset={inset}
          gap={gap}
          row={renderItem(line[0]!)}
        />
      )
    const free = isFullWidth?.(line[0]!) ? 0 : columns - line.length
    return (
      <View key={key} style={[styles.line, { gap, paddingBottom: gap }]}>
        {line.map((item) => (
          <View key={keyOf(item)} style={styles.card}>
            {renderItem(item)}
          </View>
        ))}
        {Array.from({ length: free }, (_, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: these are only empty places at the end of a line
          <View key={place} style={styles.card} />
        ))}
      </View>
    )
  }
  return (
    <FlashList
      ref={list}
      data={isMeasured ? entries : entries.slice(0, MEASURED)}
      onLoad={() => setMeasured(true)}
      onCommitLayoutEffect={keepRowsSteady}
      renderItem={draw}
      keyExtractor={(entry) => entry.key}
      getItemType={typeOf}
      CellRendererComponent={ListCell}
      ListHeaderComponent={header ? <View style={{ gap, paddingBottom: gap }}>{header}</View> : null}
      ListFooterComponent={<View>{footer}</View>}
      ListEmptyComponent={empty && <Empty {...empty} />}
      onEndReached={isMeasured ? onEndReached : undefined}
      onRefresh={onRefresh}
      refreshing={refreshing}
      progressViewOffset={top}
      onScroll={onScroll}
      contentContainerStyle={StyleSheet.flatten([
        styles.content,
        !full && styles.narrow,
        { paddingHorizontal: margin, paddingTop: top ?? margin, paddingBottom: bottom ?? margin },
      ])}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={Platform.OS === 'web' ? 'none' : 'on-drag'}
      // After another search the list begins at the top. Otherwise it would keep the items in view that were there
      // before.
      maintainVisibleContentPosition={{ disabled: true }}
    />
  )
}

interface SharedCardProps {
  row: ReactNode
  isFirst: boolean
  isLast: boolean
  inset?: number
  gap: number
}

/** One row's piece of the card that all rows of a section lie on. */
function SharedCard({ row, isFirst, isLast, inset = 68, gap }: SharedCardProps) {
  const { isCard, paper } = useSurface()
  return (
    <SurfaceContext.Provider value={isCard ? 'background' : 'card'}>
      <View
        style={[
          styles.piece,
          { backgroundColor: paper },
          isFirst && styles.first,
          isLast && [styles.last, { marginBottom: gap }],
        ]}
      >
        {!isFirst && <Divider inset={inset} />}
        {row}
      </View>
    </SurfaceContext.Provider>
  )
}

const styles = StyleSheet.create({
  unread: { flex: 1 },
  content: { flexGrow: 1, width: '100%', alignSelf: 'center' },
  narrow: { maxWidth: COLUMN },
  heading: { paddingTop: space.s, paddingBottom: space.m },
  line: { flexDirection: 'row' },
  card: { flex: 1, minWidth: 0 },
  piece: { overflow: 'hidden' },
  first: { borderTopLeftRadius: radius.card, borderTopRightRadius: radius.card },
  last: { borderBottomLeftRadius: radius.card, borderBottomRightRadius: radius.card },
})
