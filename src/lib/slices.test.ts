import { mapInSlices } from './slices'

it('lets others take their turn during long work', async () => {
  const turns: number[] = []
  const timer = setInterval(() => turns.push(1), 1)
  const spin = (item: number) => {
    const end = Date.now() + 2
    while (Date.now() < end);
    return item * 2
  }
  const progress: number[] = []
  const numbers = Array.from({ length: 80 }, (_, index) => index)
  const doubled = await mapInSlices(numbers, spin, (done) => progress.push(done))
  clearInterval(timer)
  expect(doubled).toEqual(numbers.map((item) => item * 2))
  expect(turns.length).toBeGreaterThan(0)
  expect(progress.length).toBeGreaterThan(1)
})
