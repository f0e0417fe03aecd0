// Imports point one way: each folder of src/ may use its own files and those of the steps before it.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { root } from './prepare.mjs'

const steps = [
  ['lib'],
  ['ui', 'device', 'database'],
  ['session'],
  ['ledger'],
  ...[
    'inventory',
    'products',
    'customers',
    'cart',
    'sales',
    'documents',
    'cash',
    'workshop',
    'reports',
    'goals',
  ].map((name) => [name]),
  ['settings'],
  ['onboarding'],
  ['app'],
  // Only tests import it, and they may do so from any folder.
  ['phones'],
]
const stepOf = new Map(steps.flatMap((folders, step) => folders.map((folder) => [folder, step])))
const source = join(root, 'src')
const folderOf = (file) => relative(source, file).split(sep)[0]

let wrong = 0
for (const name of readdirSync(source, { recursive: true })) {
  if (!/\.tsx?$/.test(name)) continue
  const file = join(source, name)
  const from = folderOf(file)
  for (const [, path] of readFileSync(file, 'utf8').matchAll(/(?:from|import|require\()\s*\(?'(\.[^']*)'/g)) {
    const to = folderOf(join(dirname(file), path))
    if (to === from || !stepOf.has(to) || stepOf.get(to) < stepOf.get(from)) continue
    if (to === 'phones' && /\.test\.tsx?$/.test(name)) continue
    console.log(`src/${name}: ${from}/ may not import ${path}`)
    wrong++
  }
}
process.exit(wrong ? 1 : 0)
