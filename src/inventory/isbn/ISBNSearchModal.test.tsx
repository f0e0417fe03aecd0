import { fireEvent, screen } from '@testing-library/react-native'
import { openPage } from '../../ui/testPages'
import { ISBNSearchModal } from './ISBNSearchModal'

const Inventario = () => <ISBNSearchModal isVisible onClose={jest.fn()} onSuccess={jest.fn()} />

it('looks up what is scanned while the catalogues are still searched for the last book', async () => {
  const isbn = { slow: '9786073100014', next: '9786073100021' }
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    if (String(address).includes(isbn.slow)) return new Promise(() => {})
    return Response.json(
      String(address).includes('google') ? {} : { [`ISBN:${isbn.next}`]: { title: 'Aura' } },
    )
  })
  openPage({ Inventario }, 'Inventario')
  const field = screen.getByLabelText('ISBN')
  for (const code of Object.values(isbn)) {
    // A scanner types behind what stands there.
    let text = field.props.value
    for (const digit of code) {
      text += digit
      fireEvent.changeText(field, text)
    }
    fireEvent(field, 'submitEditing', { nativeEvent: { text } })
  }
  await screen.findByText('Aura')
})
