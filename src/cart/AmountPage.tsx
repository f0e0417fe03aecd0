import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { PaidPaper, Screen, space, useIsWide } from '../ui'
import { COLUMN } from '../ui/look/measures'

interface AmountPageProps extends Pick<ComponentProps<typeof Screen>, 'title' | 'onBack' | 'foot'> {
  /** The one that the page is about. Missing where the user may not know it. */
  amount?: ComponentProps<typeof PaidPaper>
  children: ReactNode
}

/** The page that follows the goods of a document: what they come to, and all that is to be said about it. */
export function AmountPage({ amount, children, ...screen }: AmountPageProps) {
  const margin = useIsWide() ? space.xl : space.l
  return (
    <Screen {...screen} full>
      {amount && (
        <View style={{ marginHorizontal: -margin, marginTop: -margin }}>
          <PaidPaper {...amount} />
        </View>
      )}
      {/* As wide as the button below. */}
      <View style={[styles.column, { maxWidth: COLUMN - 2 * margin }]}>{children}</View>
    </Screen>
  )
}

const styles = StyleSheet.create({
  column: { width: '100%', alignSelf: 'center', gap: space.m },
})
