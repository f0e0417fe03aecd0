import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { SearchField } from '../fields/SearchField'
import { space, useIsWide } from '../look/measures'
import type { HeaderProps } from '../pages/Header'
import { Screen } from '../pages/Screen'
import { Divider } from '../parts/Divider'
import { List, type ListProps } from './List'
import { SlidingBar, useSlidingBar } from './SlidingBar'

interface ListScreenProps<Item>
  extends HeaderProps,
    Omit<ListProps<Item>, 'top' | 'bottom' | 'margin' | 'onScroll'> {
  /** `Tabs`, which continue the header. */
  tabs?: ReactNode
  search?: Pick<ComponentProps<typeof SearchField>, 'value' | 'onChangeText' | 'placeholder' | 'onScan'>
  /** Below the search: `Filters`. */
  filters?: ReactNode
  /** A `RoundButton`. */
  floating?: ReactNode
  /** In a bar at the foot. */
  foot?: ReactNode
}

/** A page that is a list. */
export function ListScreen<Item>(props: ListScreenProps<Item>) {
  const {
    title,
    tabTitle,
    onBack,
    onMenu,
    right,
    onTitlePress,
    leftTitle,
    subtitle,
    tabs,
    search,
    filters,
    floating,
    foot,
    ...list
  } = props
  const insets = useSafeAreaInsets()
  const isWide = useIsWide()
  const margin = isWide ? space.xl : space.l
  const sliding = useSlidingBar((list.sections ?? list.items ?? list.read?.data)?.length === 0)
  const bar = (search || filters) && (
    <>
      {search && <SearchField {...search} />}
      {filters}
    </>
  )
  return (
    <Screen
      title={title}
      tabTitle={tabTitle}
      onBack={onBack}
      onMenu={onMenu}
      right={right}
      onTitlePress={onTitlePress}
      leftTitle={leftTitle}
      subtitle={subtitle}
      tabs={tabs}
      floating={floating}
      foot={foot}
      full={list.full}
      scroll={false}
      top={isWide && bar}
    >
      <View style={styles.list}>
        {!isWide && bar && (
          <SlidingBar bar={sliding.bar}>
            <View style={styles.bar}>{bar}</View>
            {filters && <Divider />}
          </SlidingBar>
        )}
        <List
          topKey={search?.value}
          {...list}
          {...(!isWide &&
            bar && { top: sliding.height + (filters ? margin : space.s), onScroll: sliding.onScroll })}
          // Room to scroll the last row above the round button.
          bottom={floating ? 100 : margin + (foot ? 0 : insets.bottom)}
        />
      </View>
    </Screen>
  )
}

const styles = StyleSheet.create({
  // The bar slides away below the header, not over it.
  list: { flex: 1, overflow: 'hidden' },
  bar: { gap: space.s, paddingHorizontal: space.l, paddingTop: space.l, paddingBottom: space.s },
})
