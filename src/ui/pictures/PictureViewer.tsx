import { StyleSheet, View } from 'react-native'
import { space } from '../look/measures'
import { IconButton } from '../parts/buttons'
import { Icon, type IconName } from '../parts/Icon'
import { Shade } from '../windows/Shade'
import { useFocusReturn } from '../windows/useFocusReturn'
import { Window } from '../windows/Window'
import { Picture } from './Picture'

interface PictureViewerProps {
  /** Whose picture it is, for people who can't see it. */
  name: string
  picture?: string | null
  /** In place of a missing photo. */
  icon: IconName
  onClose: () => void
}

/** A photo over the whole window, as long as it is drawn. */
export function PictureViewer({ name, picture, icon, onClose }: PictureViewerProps) {
  useFocusReturn()
  return (
    <Window name={name} animationType="fade" onClose={onClose}>
      <View style={styles.dark}>
        <Shade clear onPress={onClose} />
        <View style={styles.picture}>
          <Picture uri={picture} style={styles.photo}>
            <Icon name={icon} size={120} color="white" />
          </Picture>
        </View>
        <View style={styles.close}>
          <IconButton icon="close" label="Cerrar" color="white" onPress={onClose} />
        </View>
      </View>
    </Window>
  )
}

const styles = StyleSheet.create({
  dark: { flex: 1, justifyContent: 'center', backgroundColor: 'rgba(0, 0, 0, 0.9)' },
  picture: { height: '80%', alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  photo: { width: '100%', height: '100%', resizeMode: 'contain' },
  close: { position: 'absolute', top: space.xxl, right: space.s },
})
