import { type ComponentType, createElement } from 'react'

/**
 * Amounts and names are laid out for the sizes of this app, so the font size of the device is left out of
 * every text. React has no default properties for function components any more: the components themselves
 * are replaced, before anything else imports them.
 */
const native = require('react-native')

const fixed = (Base: ComponentType<object>) =>
  Object.assign((props: object) => createElement(Base, { ...props, allowFontScaling: false } as object), Base)

const replace = (owner: object, name: string, value: unknown) =>
  Object.defineProperty(owner, name, { value, configurable: true, enumerable: true })

replace(native, 'Text', fixed(native.Text))
replace(native, 'TextInput', fixed(native.TextInput))
replace(native.Animated, 'Text', native.Animated.createAnimatedComponent(native.Text))
