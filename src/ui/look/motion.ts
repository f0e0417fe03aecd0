import { AccessibilityInfo, Animated, Platform } from 'react-native'

let isReduced = false
const setReduced = (wish: boolean) => {
  isReduced = wish
}
AccessibilityInfo.isReduceMotionEnabled().then(setReduced, () => {})
AccessibilityInfo.addEventListener('reduceMotionChanged', setReduced)

/** Whether people have turned off animations in the settings of their device. */
export const isMotionReduced = () => isReduced

type Timing = Omit<Animated.TimingAnimationConfig, 'useNativeDriver'> & { duration: number }

/**
 * `Animated.timing`, done at once where animations are turned off. `isDrawn` is for animations of sizes or colours,
 * which the native driver can't do.
 */
export const move = (value: Animated.Value, { duration, ...timing }: Timing, isDrawn = false) =>
  Animated.timing(value, {
    ...timing,
    duration: isReduced ? 0 : duration,
    useNativeDriver: Platform.OS !== 'web' && !isDrawn,
  })
