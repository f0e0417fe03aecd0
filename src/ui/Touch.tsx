import type { Ref } from 'react'
import {
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native'

export interface TouchProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle>
  ref?: Ref<View>
}

/** Anything that can be pressed: answers at once, and is a button unless it says otherwise. */
export function Touch({ style, role = 'button', ...props }: TouchProps) {
  return (
    <Pressable
      role={role}
      {...(Platform.OS === 'web' && role !== 'button' && (role === 'link' ? linkKeys : spaceKey))}
      {...props}
      style={(state) => [
        touch,
        style,
        state.pressed ? pressed : 'hovered' in state && state.hovered ? hovered : null,
      ]}
    />
  )
}

const pressedBy = (...keys: string[]) => ({
  onKeyDownCapture: (event: KeyboardEvent) => {
    if (!keys.includes(event.key) || event.repeat || event.target !== event.currentTarget) return
    event.preventDefault()
    ;(event.currentTarget as HTMLElement).click()
  },
})
// React Native for the web knows the space bar only on buttons, and browsers would scroll. It leaves links to the
// browser, which presses only those with an address.
const spaceKey = pressedBy(' ')
const linkKeys = pressedBy(' ', 'Enter')

// Only browsers select text and show where the keyboard is; in a card the mark would be cut off at the outside.
const touch = { userSelect: 'none', outlineOffset: -2 } as ViewStyle
const pressed = { opacity: 0.6 }
// Only browsers hover. Not by opacity: what floats would let the page shine through. And dark enough that a white button
// doesn't take the colour of the card it lies on.
const hovered = { filter: 'brightness(0.9)' }
