import { StyleSheet, View } from 'react-native'
import { radius } from '../look/measures'
import { useSurface } from '../look/surface'
import { Icon, type IconName } from '../parts/Icon'
import { Picture } from './Picture'

interface ThumbnailProps {
  picture?: string | null
  /** In place of a missing photo. */
  icon: IconName
  size?: number
}

/** The photo of something that is sold. */
export function Thumbnail({ picture, icon, size = 52 }: ThumbnailProps) {
  const { paper } = useSurface()
  const square = { width: size, height: size, borderRadius: radius.field, backgroundColor: paper }
  return (
    <Picture uri={picture} style={square}>
      <View style={[styles.empty, square]}>
        <Icon name={icon} size={24} color="textSecondary" />
      </View>
    </Picture>
  )
}

const styles = StyleSheet.create({ empty: { alignItems: 'center', justifyContent: 'center' } })
