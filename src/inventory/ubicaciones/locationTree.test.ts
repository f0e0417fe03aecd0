import { locationTree } from './locationTree'
import { endOfPath } from './productLocations'

const place = (id: string, parentId: string | null = null) => ({ id, nombre: id.toUpperCase(), parentId })
const ids = (places: { id: string }[]) => places.map(({ id }) => id).join(' ')

it('knows what lies where', () => {
  const tree = locationTree([place('a'), place('b', 'a'), place('c', 'b'), place('d', 'a'), place('e', '')])
  expect(ids(tree.children(null))).toBe('a e')
  expect(ids(tree.children('a'))).toBe('b d')
  expect(tree.path('c')).toBe('A > B > C')
  expect(ids(tree.trail('c'))).toBe('a b c')
  expect(ids(tree.subtree('a'))).toBe('a b d c')
})

it('bears missing parents and places that lie in each other', () => {
  const tree = locationTree([place('a', 'b'), place('b', 'a'), place('c', 'gone')])
  expect(tree.path('a')).toBe('B > A')
  expect(ids(tree.subtree('a'))).toBe('a b')
  expect(tree.path('c')).toBe('C')
  expect(ids(tree.children(null))).toBe('c')
  expect(tree.path('gone')).toBe('')
})

it.each([
  ['Bodega', 'Bodega'],
  ['Sala > Estante 1', 'Sala > Estante 1'],
  ['Bodega grande > Pasillo > Estante 1', '… > Estante 1'],
  ['Bodega > Un estante de nombre largo', '… > Un estante de nombre largo'],
])('names the shelf where there is little room: %s', (path, shown) => {
  expect(endOfPath(path, 18)).toBe(shown)
})
