import { StyleSheet, View } from 'react-native'
import type { ColorName } from '../look/palette'
import { useTones } from '../look/theme'
import { bold } from '../look/type'
import { Picture } from '../pictures/Picture'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'

export interface CircleProps {
  icon?: IconName
  color?: ColorName
  size?: number
  /** A photo in place of the icon. */
  picture?: string | null
  /** A letter or two in place of the icon, for people without a photo. */
  letters?: string
  /** White on the full colour instead of the colour on its tint. */
  solid?: boolean
}

export function Circle({ icon, color = 'primary', size = 40, picture, letters, solid }: CircleProps) {
  const tone = useTones()[color]
  const round = { width: size, height: size, borderRadius: size / 2 }
  return (
    <Picture uri={picture} style={[styles.circle, round, { backgroundColor: tone.fill }]}>
      <View style={[styles.circle, round, { backgroundColor: solid ? tone.solid : tone.fill }]}>
        {letters ? (
          <Text
            color={solid ? 'white' : color}
            style={[bold, { fontSize: size * 0.4, lineHeight: size * 0.5 }]}
          >
            {letters}
          </Text>
        ) : (
          icon && <Icon name={icon} size={size > 44 ? size / 2 : 20} color={solid ? 'white' : color} />
        )}
      </View>
    </Picture>
  )
}

const styles = StyleSheet.create({ circle: { alignItems: 'center', justifyContent: 'center' } })
