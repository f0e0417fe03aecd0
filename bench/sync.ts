import { createUserWithEmailAndPassword } from 'firebase/auth'
import {
  collection,
  doc,
  documentId,
  getDocsFromServer,
  limit,
  orderBy,
  query,
  serverTimestamp,
  startAfter,
  updateDoc,
  where,
} from 'firebase/firestore'
import { database, db as local } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { schema } from '../src/database/schema'
import { productos } from '../src/database/tables'
import { auth, db } from '../src/session/firebase/firebase'
import { SYNC_TABLES } from '../src/session/sync/cloudDocuments'
import { openDataSet } from '../src/session/sync/dataSet/dataSet'
import { sync } from '../src/session/sync/run/sync'
import { attach } from './bareForm'
import { compare, Heap, type Row } from './compare'
import { ROWS } from './data'

/** Gives the owner's id, under which the cloud then needs his shop. */
export const signUp = async () =>
  (await createUserWithEmailAndPassword(auth, 'lupita@correo.mx', 'secreto')).user.uid

/** Compares the first synchronisation of a device with the Firebase SDK only reading the same documents. */
export async function measureSync(driver: Driver): Promise<Row[]> {
  const owner = auth.currentUser!.uid
  await attach(driver)
  await database.reset()
  await openDataSet(owner)
  const heap = new Heap()
  const first = await compare(`First synchronisation of ${ROWS} rows`, {
    form: { run: () => heap.during(() => sync(owner)) },
    bare: { run: () => readPages(owner) },
    limit: 2,
    rounds: 1,
  })
  return [first, heap.toRow(400), await laterPass(owner)]
}

/** Reads all documents with the SDK alone, in pages as large as a synchronisation asks for on a fast line. */
async function readPages(owner: string) {
  for (const table of SYNC_TABLES) {
    const records = query(collection(db, table), where('user_id', '==', owner), orderBy(documentId()))
    let after = ''
    for (let size = 1000; ; size = Math.min(2 * size, 8000)) {
      const page = query(records, ...(after ? [startAfter(after)] : []), limit(size))
      const { docs } = await getDocsFromServer(page)
      if (docs.length < size) break
      after = docs.at(-1)!.id
    }
  }
}

/** Only the table with the changed record may be written: every other one would redraw screens for nothing. */
async function laterPass(owner: string): Promise<Row> {
  const [product] = await local.select().from(productos).limit(1)
  const news = { nombre: 'Funda de otro color', last_modified_at: serverTimestamp() }
  await updateDoc(doc(db, 'productos', product!.id), news)
  const written: string[] = []
  const stop = database.onWrite(schema.tables, ({ tables }) => {
    written.push(...SYNC_TABLES.filter((table) => tables.has(table)))
  })
  await sync(owner)
  stop()
  return ['  Written after one product changed', written.join(', '), '', '', 'productos']
}
