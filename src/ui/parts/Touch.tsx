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
  ref?: Ref<View>
}

/** Anything that can be pressed: answers at once, and is a button unless it says otherwise. */
export function Touch({ style, role = 'button', onPress, ...props }: TouchProps) {
  return (
    <Pressable
      role={role}
      {...(Platform.OS === 'web' && role !== 'button' && (role === 'link' ? linkKeys : choiceKeys))}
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

const ARROWS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

const pressedBy = (...keys: string[]) => ({
  onKeyDownCapture: (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget) return
    const control = event.currentTarget as HTMLElement
    if (keys.includes(event.key) && !event.repeat) control.click()
    else if (!(event.key in ARROWS && goOn(control, ARROWS[event.key]!))) return
    event.preventDefault()
  },
})

/** From one tab, answer or entry of a menu to its neighbour. */
function goOn(control: HTMLElement, step: number) {
  const groupOf = (one: Element) => one.closest('[role=tablist], [role=radiogroup], [role=menu]')
  const group = groupOf(control)
  const all = [...(group?.querySelectorAll<HTMLElement>(`[role=${control.role}]`) ?? [])].filter(
    // An answer may hold fields with answers of their own.
    (one) => groupOf(one) === group,
  )
  all.at((all.indexOf(control) + step) % all.length)?.focus()
  return all.length > 1
}
// React Native for the web knows the space bar only on buttons, and browsers would scroll. It leaves links to the
// browser, which presses only those with an address.
const choiceKeys = pressedBy(' ')
const linkKeys = pressedBy(' ', 'Enter')

// Only browsers select text and show where the keyboard is; in a card the mark would be cut off at the outside.
const touch = { userSelect: 'none', outlineOffset: -2 } as ViewStyle
const pressed = { opacity: 0.6 }
// Only browsers hover. Not by opacity: what floats would let the page shine through. And dark enough that a white button
// doesn't take the colour of the card it lies on.
const hovered = { filter: 'brightness(0.9)' }
