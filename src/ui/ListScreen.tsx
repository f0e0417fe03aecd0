import type { ComponentProps, ReactNode } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { HeaderProps } from './Header'
import { List, type ListProps } from './List'
import { space, useIsWide } from './measures'
import { Screen } from './Screen'
import { SearchField } from './SearchField'

interface ListScreenProps<Item> extends HeaderProps, Omit<ListProps<Item>, 'bottom' | 'margin'> {
  /** `Tabs`, which continue the header. */
  tabs?: ReactNode
  search?: Pick<ComponentProps<typeof SearchField>, 'value' | 'onChangeText' | 'placeholder' | 'onScan'>
  /** Below the search, and stays there like it: chips. */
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
  const margin = useIsWide() ? space.xl : space.l
  return (
    <Screen
      {...{ title, onBack, onMenu, right, onTitlePress, leftTitle, subtitle, tabs, floating, foot }}
      full={list.full}
      scroll={false}
      top={
        (search || filters) && (
          <>
            {search && <SearchField {...search} />}
            {filters}
          </>
        )
      }
    >
      <List
        topKey={search?.value}
        {...list}
        // The last row must come out from under the round button.
        bottom={floating ? 100 : margin + (foot ? 0 : insets.bottom)}
      />
    </Screen>
  )
}
