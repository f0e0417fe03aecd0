// Writes a font of only those icons that the app and its libraries name, and prints where it is. The whole one is larger
// than all else that the first page needs.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import subsetFont from 'subset-font'
import { root } from './prepare.mjs'

const require = createRequire(import.meta.url)
const icons = join(
  dirname(require.resolve('@expo/vector-icons/package.json')),
  'build/vendor/react-native-vector-icons',
)
const codes = JSON.parse(readFileSync(join(icons, 'glyphmaps/MaterialCommunityIcons.json'), 'utf8'))

const folders = [
  'src',
  'node_modules/react-native-paper/lib/module',
  'node_modules/react-native-paper-dates/lib',
]
const named = new Set()
for (const folder of folders) {
  for (const name of readdirSync(join(root, folder), { recursive: true })) {
    if (!/\.[jt]sx?$/.test(name) || /\.(test|d)\./.test(name)) continue
    // Words that happen to be icons too do no harm.
    for (const [, , word] of readFileSync(join(root, folder, name), 'utf8').matchAll(
      /(['"])([a-z\d-]+)\1/g,
    )) {
      if (word in codes) named.add(codes[word])
    }
  }
}

const font = readFileSync(join(icons, 'Fonts/MaterialCommunityIcons.ttf'))
const subset = await subsetFont(font, String.fromCodePoint(...named), { targetFormat: 'truetype' })
const target = join(root, 'node_modules/.cache/quimbo/MaterialCommunityIcons.ttf')
mkdirSync(dirname(target), { recursive: true })
writeFileSync(target, subset)
process.stdout.write(target)
