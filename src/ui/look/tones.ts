import { type ColorName, colors, type ThemeName } from './palette'

/** The three shades in which a part draws one colour of the palette. */
interface Tone {
  /** Behind things. */
  fill: string
  /** Text and icons: readable on `fill`, on cards and on the screen. */
  ink: string
  /** Under white text. */
  solid: string
}

type RGB = [number, number, number]

function channels(color: string): RGB {
  const value = Number.parseInt(color.slice(1, 7), 16)
  return [value >> 16, (value >> 8) & 255, value & 255]
}

/** Blends two colours; `share` is how much of the second one goes in. */
export function mix(first: string, second: string, share: number): string {
  const other = channels(second)
  const blended = channels(first).map((value, i) => Math.round(value + (other[i]! - value) * share))
  return `#${blended.map((value) => value.toString(16).padStart(2, '0')).join('')}`
}

function luminance(color: string): number {
  const [red, green, blue] = channels(color).map((value) => {
    const part = value / 255
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  }) as RGB
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** The contrast ratio of the accessibility guidelines, from 1 to 21. */
export function contrast(first: string, second: string): number {
  const [light, dark] = [luminance(first), luminance(second)].sort((a, b) => b - a)
  return (light! + 0.05) / (dark! + 0.05)
}

// Slightly above the 4.5 that the guidelines ask for, so that rounding can't fall below it.
const READABLE = 4.6

function makeTone(theme: ThemeName, name: ColorName): Tone {
  const { background, card, white, black, [name]: color } = colors[theme]
  const isDark = theme === 'dark'
  const fill = isDark ? mix(card, color, 0.2) : mix(background, color, 0.15)
  let ink = color.slice(0, 7)
  let solid = ink
  // White and black aren't adapted: they are used on solid colours.
  if (name === 'white' || name === 'black') return { fill, ink, solid }
  while (contrast(ink, fill) < READABLE) ink = mix(ink, isDark ? white : black, 0.04)
  while (contrast(white, solid) < READABLE) solid = mix(solid, black, 0.04)
  return { fill, ink, solid }
}

export type Tones = Record<ColorName, Tone>

const cache: Partial<Record<ThemeName, Tones>> = {}

export function tonesOf(theme: ThemeName): Tones {
  cache[theme] ??= Object.fromEntries(
    Object.keys(colors[theme]).map((name) => [name, makeTone(theme, name as ColorName)]),
  ) as Tones
  return cache[theme]
}
