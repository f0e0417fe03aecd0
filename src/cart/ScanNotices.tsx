import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Notice, space } from '../ui'
import type { useScannedGoods } from './useScannedGoods'

interface ScanNoticesProps {
  scanned: Omit<ReturnType<typeof useScannedGoods>, 'scan'>
  /** Goods that were to be added, and are in the document already. */
  present?: { text: string; onForget: () => void }
  inSheet?: boolean
  style?: StyleProp<ViewStyle>
}

/** Tells which scans could not be added, until that is dismissed, and which were added while something covers the cart. */
export function ScanNotices({ scanned, present, inSheet, style }: ScanNoticesProps) {
  const { problems, forgetProblems, taken } = scanned
  const hasProblems = problems.length > 0
  const hasNews = hasProblems || !!present
  return (
    <View style={hasNews || taken ? [styles.notices, inSheet && styles.inSheet, style] : styles.nothing}>
      {/* It is always there: screen readers say what comes into a place, but not a place that comes. */}
      <View aria-live="polite" collapsable={false} style={hasNews ? styles.notices : styles.nothing}>
        {hasProblems && (
          <Notice color="danger" action={{ label: 'Entendido', onPress: forgetProblems }}>
            {problems.join('\n')}
          </Notice>
        )}
        {present && (
          <Notice color="primary" action={{ label: 'Entendido', onPress: present.onForget }}>
            {present.text}
          </Notice>
        )}
      </View>
      {/* `SpokenCart` says this. */}
      {taken && !present && <Notice color="success">{`Agregado: ${taken}`}</Notice>}
    </View>
  )
}

const styles = StyleSheet.create({
  notices: { gap: space.s },
  // So it takes no room, and no gap beside it.
  nothing: { position: 'absolute' },
  // The same margins as the search below.
  inSheet: { paddingTop: space.m, paddingHorizontal: 20 },
})
