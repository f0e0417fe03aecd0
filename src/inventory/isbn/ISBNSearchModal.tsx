import { useIsFocused } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import type { BookData } from '../../lib/routes'
import { Card, Icon, MainAction, radius, Sheet, space, Text, TextField, useTheme } from '../../ui'
import { navigate } from '../../ui/navigation'
import { Picture } from '../../ui/pictures/Picture'
import { useScans } from '../../ui/scanning/useScans'
import { useScannerStore } from '../useScannerStore'
import { useIsbnSearch } from './useIsbnSearch'

interface ISBNSearchModalProps {
  isVisible: boolean
  onClose: () => void
  /** The user takes the data of the book that was found. */
  onSuccess: (book: BookData) => void
}

/** Finds a book by the ISBN that somebody types or scans, for those who sell it from now on. */
export function ISBNSearchModal({ isVisible, onClose, onSuccess }: ISBNSearchModalProps) {
  const { text, edit, search, searchScanned, isLoading, problem, book } = useIsbnSearch()
  // Book after book: what is scanned while the field isn't active is looked up, too.
  useScans(useIsFocused() && isVisible, searchScanned)
  const scan = () => {
    useScannerStore.getState().setOnScanSuccess(searchScanned)
    navigate('BarcodeScannerModal')
  }
  const leave = (next: () => void) => () => {
    edit('')
    next()
  }
  return (
    <Sheet
      visible={isVisible}
      onClose={leave(onClose)}
      icon="book-search"
      title="Búsqueda por ISBN"
      action={
        book ? (
          <MainAction icon="check" label="Usar datos" onPress={leave(() => onSuccess(book))} />
        ) : (
          <MainAction icon="magnify" label="Buscar" onPress={() => void search()} busy={isLoading} />
        )
      }
    >
      <Text color="textSecondary">Ingresa el ISBN del libro o escanéalo con tu cámara.</Text>
      <TextField
        label="ISBN"
        placeholder="Ej: 978-607-16-0000-4"
        value={text}
        onChangeText={edit}
        onSubmitEditing={({ nativeEvent }) => search(nativeEvent.text)}
        error={problem}
        action={{ icon: 'barcode-scan', label: 'Escanear', onPress: scan }}
        keyboardType="numeric"
        selectTextOnFocus
        autoFocus
      />
      {book && <Found book={book} />}
    </Sheet>
  )
}

function Found({ book }: { book: BookData }) {
  const { colors } = useTheme()
  const { title, authors, publisher, publishedDate, thumbnail } = book
  const cover = [styles.cover, { backgroundColor: colors.card }]
  return (
    <Card title="Libro encontrado" icon="check-circle" iconColor="success" padded>
      <View style={styles.book}>
        <Picture uri={thumbnail} style={cover}>
          <View style={cover}>
            <Icon name="book-open-variant" size={32} color="textSecondary" />
          </View>
        </Picture>
        <View style={styles.words}>
          <Text variant="titleMedium" numberOfLines={2}>
            {title}
          </Text>
          <Line text={authors.join(', ')} />
          <Line text={publisher} />
          <Line text={publishedDate} />
        </View>
      </View>
    </Card>
  )
}

const Line = ({ text }: { text?: string }) =>
  text ? (
    <Text variant="bodySmall" color="textSecondary" numberOfLines={1}>
      {text}
    </Text>
  ) : null

const styles = StyleSheet.create({
  book: { flexDirection: 'row', gap: space.m },
  cover: {
    width: 72,
    height: 104,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
  },
  words: { flex: 1, gap: space.xs },
})
