import { StyleSheet, View } from 'react-native'
import { space } from '../look/measures'
import { IconButton } from '../parts/buttons'
import { Text } from '../parts/Text'

interface PagerProps {
  /** From 1. */
  page: number
  pages: number
  onChange: (page: number) => void
}

/** Below a list that is shown page by page; nothing where there is only one. */
export const Pager = ({ page, pages, onChange }: PagerProps) =>
  pages > 1 && (
    <View style={styles.pager}>
      <IconButton
        icon="chevron-left"
        label="Página anterior"
        onPress={() => onChange(page - 1)}
        disabled={page === 1}
      />
      <Text variant="labelMedium">{`Página ${page} de ${pages}`}</Text>
      <IconButton
        icon="chevron-right"
        label="Página siguiente"
        onPress={() => onChange(page + 1)}
        disabled={page === pages}
      />
    </View>
  )

const styles = StyleSheet.create({
  pager: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.l },
})
