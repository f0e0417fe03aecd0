import { type ColorName, colors, type ThemeName } from './palette'
import { contrast, tonesOf } from './tones'

const themes: ThemeName[] = ['light', 'dark']
// What things are drawn on, and what never changes, is no colour for text.
const others = ['background', 'card', 'white', 'black']
const names = Object.keys(colors.light).filter((name) => !others.includes(name)) as ColorName[]

it.each(themes)('keeps every colour readable in the %s theme', (theme) => {
  const { background, card, white } = colors[theme]
  const tones = tonesOf(theme)
  const unreadable = names.filter((name) => {
    const { fill, ink, solid } = tones[name]
    return [
      [ink, fill],
      [ink, card],
      [ink, background],
      [white, solid],
    ].some(([front, back]) => contrast(front!, back!) < 4.5)
  })
  expect(unreadable).toEqual([])
})
