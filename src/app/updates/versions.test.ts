import { compareVersions, secureAddress } from './versions'

it.each([
  ['2.0', '2', 0],
  ['2.0', '2.x', 0],
  ['2.0', '', 1],
  ['2.0', '2.0.1', -1],
  ['2.0', '10.0', -1],
  ['2.0', '1.9.9', 1],
])('compares %s with %s part by part', (a, b, result) => {
  expect(compareVersions(a, b)).toBe(result)
  expect(compareVersions(b, a)).toBe(0 - result)
})

it.each([
  ['https://quimbo.mx/app.apk', 'https://quimbo.mx/app.apk'],
  ['http://quimbo.mx/app.apk', ''],
  ['intent://quimbo.mx', ''],
  [undefined, ''],
])('takes %s as %j', (published, address) => {
  expect(secureAddress(published)).toBe(address)
})
