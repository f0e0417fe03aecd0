import { StyleSheet, View } from 'react-native'
import { space, Text } from '../../ui'

export function StepTitle({ title, text }: { title: string; text?: string }) {
  return (
    <View style={styles.words}>
      <Text variant="headlineMedium" role="heading">
        {title}
      </Text>
      {text && <Text color="textSecondary">{text}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({ words: { gap: space.xs, paddingBottom: space.s } })
