import { type ReactNode, useState } from 'react'
import { Image, type ImageStyle, type StyleProp } from 'react-native'

interface PictureProps {
  uri?: string | null
  style: StyleProp<ImageStyle>
  /** Shown if there is no photo, or if it can't be loaded: it may still be on another device. */
  children: ReactNode
}

export function Picture({ uri, style, children }: PictureProps) {
  const [broken, setBroken] = useState<string>()
  if (!uri || uri === broken) return children
  return <Image source={{ uri }} onError={() => setBroken(uri)} style={style} />
}
