import { fireEvent, screen } from '@testing-library/react-native'
import { openPage, press } from '../../ui/testPages'
import { ISBNSearchModal } from './ISBNSearchModal'

const Inventario = () => <ISBNSearchModal isVisible onClose={jest.fn()} onSuccess={jest.fn()} />

it('looks up the next ISBN while the catalogues are still searched for the last one', async () => {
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
    fireEvent.changeText(field, code)
    press('Buscar')
  }
  await screen.findByText('Aura')
})
