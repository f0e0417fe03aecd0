import { startSession } from './testing'

jest.mock('../device/files', () => require('../device/files.web'))
jest.mock('../device/pictures', () => ({ shrinkPicture: async (address: string) => address }))

let session: Awaited<ReturnType<typeof startSession>>
beforeAll(async () => {
  session = await startSession()
})
afterAll(() => session.close())

it('gives the address of the uploaded picture, or nothing when it did not get there', async () => {
  jest.spyOn(console, 'error').mockImplementation()
  const { uploadFile } = require('./uploadFile') as typeof import('./uploadFile')
  const { uid } = await session.signUp('ana@tienda.mx')
  const picture = 'data:image/jpeg;base64,Zm90bw=='
  const address = await uploadFile(picture, `stores/${uid}/store_img_1.jpg`)
  expect(await (await fetch(address!)).text()).toBe('foto')

  expect(await uploadFile(picture, 'stores/otro/store_img_1.jpg')).toBeNull()
  // An error page is no picture.
  expect(await uploadFile(`${session.cloud.url}/missing.jpg`, `stores/${uid}/store_img_2.jpg`)).toBeNull()
})
