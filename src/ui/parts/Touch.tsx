import type { Ref } from 'react'
import {
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native'
import { isLateTap } from '../windows/doubleTap'

export interface TouchProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle>
  /** Whether a button that stays down is down. */
  'aria-pressed'?: boolean
  /** The page, step or place that people are at. */
  'aria-current'?: 'page' | 'step' | boolean
  ref?: Ref<View>
}

/** Anything that can be pressed. It has the role of a button unless another one is given. */
export function Touch({ style, role = 'button', onPress, ...props }: TouchProps) {
  const isChosen = props['aria-pressed'] ?? props['aria-current']
  return (
    <Pressable
      role={role}
      {...(Platform.OS === 'web' && role !== 'button' && (role === 'link' ? linkKeys : choiceKeys))}
      // React Native knows neither `aria-pressed` nor `aria-current`: phones say "selected".
      {...(Platform.OS !== 'web' && isChosen !== undefined && { 'aria-selected': !!isChosen })}
      {...props}
      onPress={
        onPress &&
        ((event) => {
          if (!isLateTap(event)) onPress(event)
        })
      }
      style={(state) => [
        touch,
        style,
        state.pressed ? pressed : 'hovered' in state && state.hovered ? hovered : null,
      ]}
    />
  )
}

/** The name of an option for people who hear it, with what stands below it: "Documento #000500. Vendido a: $110.00". */
export const spokenLabel = (label: string, hint?: string | null) =>
  [label, ...(hint ? hint.split('\n') : [])].join('. ').replaceAll(/([.?!])\. /g, '$1 ')

/**
 * What screen readers say of an option. Facts below its label belong to its name. A sentence explains it, and comes after its
 * state: who knows it needn't listen to it each time. The text with this sentence has the id.
 */
export function spokenOption(label: string, hint: string | undefined, id: string) {
  if (!hint?.endsWith('.')) return { 'aria-label': spokenLabel(label, hint) }
  // Browsers take the one, phones the other.
  return { 'aria-label': label, 'aria-describedby': id, accessibilityHint: hint }
}

const ARROWS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

const pressedBy = (...keys: string[]) => ({
  onKeyDownCapture: (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget) return
    const control = event.currentTarget as HTMLElement
    if (keys.includes(event.key) && !event.repeat) control.click()
    else if (!(event.key in ARROWS && focusNeighbour(control, ARROWS[event.key]!))) return
    event.preventDefault()
  },
})

/** Moves the focus from a tab, answer or menu item to its neighbour. Gives whether there is one. */
function focusNeighbour(control: HTMLElement, step: number) {
  const groupOf = (one: Element) => one.closest('[role=tablist], [role=radiogroup], [role=menu]')
  const group = groupOf(control)
  const all = [...(group?.querySelectorAll<HTMLElement>(`[role=${control.role}]`) ?? [])].filter(
    // An answer may hold fields with answers of their own.
    (one) => groupOf(one) === group,
  )
  all.at((all.indexOf(control) + step) % all.length)?.focus()
  return all.length > 1
}

// In browsers React Native handles the space bar only for buttons, and Enter not for links without an address.
const choiceKeys = pressedBy(' ')
const linkKeys = pressedBy(' ', 'Enter')

// For browsers: pressing selects no text, and the outline of the focus lies inside, where no card cuts it off.
const touch = { userSelect: 'none', outlineOffset: -2 } as ViewStyle
const pressed = { opacity: 0.6 }
// For browsers, where the mouse can lie over a button. Not with opacity: the page would shine through floating buttons.
const hovered = { filter: 'brightness(0.9)' }
