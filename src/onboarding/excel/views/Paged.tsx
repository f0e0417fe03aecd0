import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { IconButton, Text } from '../../../ui'

interface PagedProps<T> {
  items: readonly T[]
  size?: number
  children: (items: readonly T[], first: number) => ReactNode
}

/** Shows a list page by page: a file may hold thousands of everything. */
export function Paged<T>({ items, size = 10, children }: PagedProps<T>) {
  const [page, setPage] = useState(1)
  const pages = Math.ceil(items.length / size)
  const first = (page - 1) * size
  return (
    <>
      {children(items.slice(first, first + size), first)}
      {pages > 1 && (
        <View style={styles.pager}>
          <IconButton
            icon="chevron-left"
            label="Página anterior"
            onPress={() => setPage(page - 1)}
            disabled={page === 1}
          />
          <Text variant="labelMedium">{`Página ${page} de ${pages}`}</Text>
          <IconButton
            icon="chevron-right"
            label="Página siguiente"
            onPress={() => setPage(page + 1)}
            disabled={page === pages}
          />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  pager: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
})
