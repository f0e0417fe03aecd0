import type { Ref } from 'react'
import { Pressable, type PressableProps, type StyleProp, type View, type ViewStyle } from 'react-native'

export interface TouchProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle>
  ref?: Ref<View>
}

/** Anything that can be pressed: answers at once, and is a button unless it says otherwise. */
export function Touch({ style, role = 'button', ...props }: TouchProps) {
  return (
    <Pressable
      role={role}
      {...props}
      style={(state) => [
        style,
        state.pressed ? pressed : 'hovered' in state && state.hovered ? hovered : null,
      ]}
    />
  )
}

const pressed = { opacity: 0.6 }
// Only browsers hover. Not by opacity: what floats would let the page shine through.
const hovered = { filter: 'brightness(0.95)' }
