import { startSession } from '../firebase/testing'

jest.mock('../../device/pictures', () => ({ shrinkPicture: async (address: string) => address }))

let session: Awaited<ReturnType<typeof startSession>>
beforeAll(async () => {
  session = await startSession()
})
afterAll(() => session.close())

const picture = 'data:image/jpeg;base64,Zm90bw=='
const read = async (address: string) => (await fetch(address)).text()

it('gives the address of the uploaded picture, or nothing when it did not get there', async () => {
  jest.spyOn(console, 'error').mockImplementation()
  const { uploadFile } = require('./uploadFile') as typeof import('./uploadFile')
  const { uid } = await session.signUp('ana@tienda.mx')
  const address = await uploadFile(picture, `stores/${uid}/store_img_1.jpg`)
  expect(await read(address!)).toBe('foto')

  expect(await uploadFile(picture, 'stores/otro/store_img_1.jpg')).toBeNull()
  // An error page is no picture.
  expect(await uploadFile(`${session.cloud.url}/missing.jpg`, `stores/${uid}/store_img_2.jpg`)).toBeNull()
})

it('keeps a picture as text while the cloud is out of reach, and sends it later', async () => {
  jest.spyOn(console, 'error').mockImplementation()
  const { isPictureInRecord, savePicture } = require('./uploadFile') as typeof import('./uploadFile')
  const { uid } = await session.signUp('eva@tienda.mx')
  const path = `stores/${uid}/store_img_1.jpg`
  const picked = URL.createObjectURL(new Blob(['foto']))
  await session.cloud.disconnect()
  const kept = await savePicture(picked, path)
  expect(isPictureInRecord(kept)).toBe(true)
  expect(await read(kept)).toBe('foto')
  expect(await savePicture(kept, path)).toBe(kept)
  await session.cloud.reconnect()

  const sent = await savePicture(kept, path)
  expect(sent).toMatch(/^http/)
  expect(await read(sent)).toBe('foto')
})
