import { shrinkPicture } from './pictures'

const mockOpen = { now: 0, most: 0, kept: 0 }
jest.mock('expo-image-manipulator', () => {
  const hold = (value: object) => {
    mockOpen.kept++
    return { ...value, release: () => mockOpen.kept-- }
  }
  const manipulate = (source: string | object) => {
    const context = {
      resize: () => context,
      async renderAsync() {
        if (source === 'broken') throw new Error('no picture')
        mockOpen.most = Math.max(mockOpen.most, ++mockOpen.now)
        await new Promise(setImmediate)
        return hold({
          width: 8000,
          height: 6000,
          async saveAsync() {
            mockOpen.now -= 2
            return { uri: 'small' }
          },
        })
      },
    }
    return Object.assign(context, hold({}))
  }
  return { ImageManipulator: { manipulate }, SaveFormat: {} }
})

it('has one large photo open at a time, and lets each go', async () => {
  const photos = ['a', 'broken', 'b', 'c'].map((photo) => shrinkPicture(photo, 512))
  const results = await Promise.allSettled(photos)
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'fulfilled'])
  // The photo and its copy.
  expect(mockOpen).toEqual({ now: 0, most: 2, kept: 0 })
})
