import { createContext, type ReactNode, use } from 'react'
import { StyleSheet, View } from 'react-native'

const Hidden = createContext(false)

/** Whether a part of a page lies in one that is hidden. Windows, scans and the steps of a page ask. */
export const useIsHidden = () => use(Hidden)

interface HideableProps {
  isHidden: boolean
  children: ReactNode
}

/**
 * A page that can disappear for a while with its windows, and comes back as it was. Meanwhile it goes on: it keeps its store,
 * and asks before it is left. With React's `Activity` it would do neither, and Android would go on showing its windows.
 */
export const Hideable = ({ isHidden, children }: HideableProps) => (
  <Hidden value={isHidden}>
    <View style={isHidden ? styles.hidden : styles.shown}>{children}</View>
  </Hidden>
)

const styles = StyleSheet.create({ shown: { flex: 1 }, hidden: { display: 'none' } })
