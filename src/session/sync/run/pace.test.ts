import { SilentCloud } from '../../firebase/reachability'
import { Pace } from './pace'

it('asks for less after answers that were too long for the line, down to one record, and for more again', async () => {
  const pace = new Pace(100, 25, 4000)
  const amounts: number[] = []
  for (const isAnswered of [false, false, true, true]) {
    const answers = [1, 2].map(() =>
      isAnswered ? Promise.resolve(pace.amount) : Promise.reject(new SilentCloud()),
    )
    // Several tables are read at once.
    await Promise.allSettled(answers.map((answer) => pace.measure(answer, (load) => load)))
    amounts.push(pace.amount)
  }
  expect(amounts).toEqual([5, 1, 2, 4])
})
