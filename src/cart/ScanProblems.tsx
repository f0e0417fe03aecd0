import { StyleSheet, View } from 'react-native'
import { Notice, space } from '../ui'
import type { useScannedGoods } from './useScannedGoods'

type ScanProblemsProps = Pick<ReturnType<typeof useScannedGoods>, 'problems' | 'forgetProblems'>

/** What was scanned and isn't in the document. It stays until somebody has seen to it. */
export const ScanProblems = ({ problems, forgetProblems }: ScanProblemsProps) =>
  problems.length > 0 && (
    <View style={styles.problems} aria-live="assertive">
      <Notice color="danger" action={{ label: 'Entendido', onPress: forgetProblems }}>
        {problems.join('\n')}
      </Notice>
    </View>
  )

const styles = StyleSheet.create({ problems: { padding: space.l, paddingBottom: 0 } })
