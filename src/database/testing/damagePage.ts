import { closeSync, openSync, writeSync } from 'node:fs'
import { openNodeDriver } from '../file/nodeDriver'

/** Destroys the page of a closed file on which a small table or index lies. */
export async function damagePage(path: string, part: string) {
  const copy = openNodeDriver(path)
  const [[page, size]] = (await copy.all(
    'select rootpage, page_size from sqlite_schema, pragma_page_size where name = ?',
    [part],
  )) as [[number, number]]
  await copy.close()
  const file = openSync(path, 'r+')
  writeSync(file, Buffer.alloc(size, 7), 0, size, (page - 1) * size)
  closeSync(file)
}
