import { extractUpdateMessage } from './extractUpdateMessage'

it.each<[what: string, manifest: unknown, message: string | null]>([
  ['nothing', undefined, null],
  ['a plain text', '  Cobro más rápido ', 'Cobro más rápido'],
  ['a broken one', '{"message": "x', null],
  ['JSON in a text', '{"metadata":"{\\"message\\":\\"Cobro\\"}"}', 'Cobro'],
  ['several notes', { description: 'c', metadata: { description: 'b', message: ' a ' } }, 'a'],
  ['a blank note before another', { description: 'Cobro', metadata: { message: ' ' } }, 'Cobro'],
  ['metadata that is the note', { message: 'b', metadata: 'Cobro' }, 'Cobro'],
  [
    'the embedded configuration',
    { extra: { expoClient: { extra: { eas: { message: 'Cobro' } } } } },
    'Cobro',
  ],
  ['a note somewhere else', { a: { message: 'https://x.mx', b: [{ Changelog: 'Cobro' }] } }, 'Cobro'],
  ['a note too deep', { a: { b: { c: { d: { e: { message: 'Cobro' } } } } } }, null],
  ['no note', { id: '7', assets: [{ url: 'https://x.mx' }] }, null],
])('reads the release note out of %s', (_, manifest, message) => {
  expect(extractUpdateMessage(manifest)).toBe(message)
})
