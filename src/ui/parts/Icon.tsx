import MaterialCommunityIcons from '@expo/vector-icons/MaterialCommunityIcons'
import type { ComponentProps } from 'react'
import type { ColorName } from '../look/palette'
import { useTones } from '../look/theme'

export type IconName = ComponentProps<typeof MaterialCommunityIcons>['name']

interface IconProps {
  name: IconName
  size?: number
  color?: ColorName
}

/** Decoration beside words: screen readers skip it. */
export function Icon({ name, size = 24, color = 'text' }: IconProps) {
  const tones = useTones()
  return (
    <MaterialCommunityIcons
      name={name}
      size={size}
      color={tones[color].ink}
      aria-hidden
      importantForAccessibility="no-hide-descendants"
    />
  )
}
