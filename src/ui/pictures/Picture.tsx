import { type ReactNode, useState } from 'react'
import { Image, type ImageStyle, type StyleProp } from 'react-native'

interface PictureProps {
  uri?: string | null
  style: StyleProp<ImageStyle>
  /** Stands there without a photo, and when it can't be shown, like one that lies on another device. */
  children: ReactNode
}

export function Picture({ uri, style, children }: PictureProps) {
  const [broken, setBroken] = useState<string>()
  if (!uri || uri === broken) return children
  return <Image source={{ uri }} onError={() => setBroken(uri)} style={style} />
}
