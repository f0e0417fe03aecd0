import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Icon, IconButton, radius, Screen, space, Text, Touch, useIsWide, useTheme } from '../ui'
import { SurfaceContext, useSurface } from '../ui/look/surface'
import { ProductFinder } from './ProductFinder'

interface CartPageProps
  extends Pick<ComponentProps<typeof Screen>, 'title' | 'subtitle' | 'onBack' | 'onMenu' | 'right'> {
  /** "Buscar por nombre o código..." */
  searchLabel: string
  /** The search beside the cart, in wide windows. */
  finder: Omit<ComponentProps<typeof ProductFinder>, 'placeholder' | 'margin'>
  /** Opens the search on phones, where it covers the cart. */
  onSearch: () => void
  /** Below the cart: the button that leads to the next page. */
  action: ReactNode
  /** The cart. */
  children: ReactNode
}

/** The first page of every document with goods: its cart, and the search for more of them. */
export function CartPage({ searchLabel, finder, onSearch, action, children, ...header }: CartPageProps) {
  const isWide = useIsWide()
  if (isWide) {
    return (
      <Screen {...header} full scroll={false}>
        <View style={styles.columns}>
          <View style={styles.search}>
            <ProductFinder {...finder} placeholder={searchLabel} margin={space.xl} />
          </View>
          <CartPane foot={action}>{children}</CartPane>
        </View>
      </Screen>
    )
  }
  return (
    <Screen
      {...header}
      scroll={false}
      foot={
        <>
          <View style={styles.find}>
            <SearchButton label={searchLabel} onPress={onSearch} />
            {finder.onScan && (
              <IconButton
                icon="barcode-scan"
                label="Escanear código"
                color="primary"
                filled
                onPress={finder.onScan}
              />
            )}
          </View>
          {action}
        </>
      }
    >
      {children}
    </Screen>
  )
}

/** Looks like a search field, and opens the search. */
function SearchButton({ label, onPress }: { label: string; onPress: () => void }) {
  const { paper } = useSurface()
  return (
    <Touch onPress={onPress} aria-label={label} style={[styles.button, { backgroundColor: paper }]}>
      <Icon name="magnify" size={22} color="textSecondary" />
      <Text variant="bodyMedium" color="textSecondary" numberOfLines={1} style={styles.label}>
        {label}
      </Text>
    </Touch>
  )
}

function CartPane({ foot, children }: { foot: ReactNode; children: ReactNode }) {
  const { colors } = useTheme()
  const insets = useSafeAreaInsets()
  return (
    <SurfaceContext.Provider value="card">
      <View style={[styles.pane, { backgroundColor: colors.card, borderColor: colors.border }]}>
        <View style={styles.fill}>{children}</View>
        <View style={[styles.foot, { borderColor: colors.border, paddingBottom: space.l + insets.bottom }]}>
          {foot}
        </View>
      </View>
    </SurfaceContext.Provider>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  find: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  button: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: 48,
    paddingHorizontal: space.m,
    borderRadius: radius.field,
  },
  label: { flex: 1 },
  columns: { flex: 1, flexDirection: 'row' },
  search: { flex: 1, minWidth: '50%' },
  // Half the page, and no wider than a ticket can be read.
  pane: { flexBasis: 576, flexShrink: 1, borderLeftWidth: 1 },
  foot: {
    gap: space.m,
    padding: space.l,
    paddingHorizontal: space.xl,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
