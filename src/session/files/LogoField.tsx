import { Image, StyleSheet, View } from 'react-native'
import { Icon, radius, space, Text, Touch, usePick, useTheme, useTones } from '../../ui'
import { choosePhoto } from './choosePhoto'

interface LogoFieldProps {
  label: string
  optional?: boolean
  /** Stands in the field while it has no picture. */
  hint: string
  detail?: string
  picture: string | null
  onChange: (picture: string) => void
}

const SIZE = 136

export function LogoField({ label, optional, hint, detail, picture, onChange }: LogoFieldProps) {
  const { colors } = useTheme()
  const { primary } = useTones()
  const choose = usePick(async () => {
    const chosen = await choosePhoto()
    if (chosen) onChange(chosen)
  })
  return (
    <View style={styles.field}>
      <View style={styles.label}>
        <Text variant="labelMedium">{label}</Text>
        {optional && (
          <Text variant="bodySmall" color="textSecondary">
            (Opcional)
          </Text>
        )}
      </View>
      <Touch
        onPress={choose}
        aria-label={label}
        style={[
          styles.square,
          { backgroundColor: colors.card },
          !picture && { borderWidth: 1, borderStyle: 'dashed', borderColor: primary.ink },
        ]}
      >
        {picture ? (
          <Image source={{ uri: picture }} style={styles.picture} />
        ) : (
          <>
            <Icon name="upload" color="primary" />
            <Text variant="labelMedium" color="primary" style={styles.hint}>
              {hint}
            </Text>
            {detail && (
              <Text variant="bodySmall" color="textSecondary">
                {detail}
              </Text>
            )}
          </>
        )}
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: 6 },
  label: { flexDirection: 'row', justifyContent: 'space-between' },
  square: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    width: SIZE,
    height: SIZE,
    borderRadius: radius.card,
    overflow: 'hidden',
  },
  hint: { textAlign: 'center' },
  picture: { width: SIZE, height: SIZE },
})
