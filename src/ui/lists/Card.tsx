import { Children, Fragment, isValidElement, type ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { Action } from '../forms/useOnce'
import { radius, space } from '../look/measures'
import type { ColorName } from '../look/palette'
import { SurfaceContext, useSurface } from '../look/surface'
import { Link } from '../parts/buttons'
import { Divider } from '../parts/Divider'
import { Icon, type IconName } from '../parts/Icon'
import { Text } from '../parts/Text'

interface CardProps {
  title?: string
  /** Left of the title. */
  icon?: IconName
  iconColor?: ColorName
  /** Right of the title. */
  link?: { label: string; onPress: Action; color?: ColorName }
  /** Room around the content. Leave it out for `Row`s, which bring their own. */
  padded?: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Groups what belongs together on a surface of its own, in the other colour than what lies around it. */
export function Card({ title, icon, iconColor, link, padded, style, children }: CardProps) {
  const { isCard, paper } = useSurface()
  return (
    <SurfaceContext.Provider value={isCard ? 'background' : 'card'}>
      <View
        style={[
          styles.card,
          { backgroundColor: paper },
          padded && styles.padded,
          padded && title !== undefined && styles.titled,
          style,
        ]}
      >
        {title !== undefined && (
          <View style={[styles.title, !padded && styles.titleAlone]}>
            {icon && <Icon name={icon} size={20} color={iconColor} />}
            <Text variant="titleMedium" role="heading" style={styles.words}>
              {title}
            </Text>
            {link && <Link {...link} />}
          </View>
        )}
        {children}
      </View>
    </SurfaceContext.Provider>
  )
}

/** Rows below each other with a line between them. `inset` is where the line starts. */
export function Rows({ children, inset = 68 }: { children: ReactNode; inset?: number }) {
  return Children.toArray(children).map((row, index) => (
    <Fragment key={isValidElement(row) ? row.key : index}>
      {index > 0 && <Divider inset={inset} />}
      {row}
    </Fragment>
  ))
}

const styles = StyleSheet.create({
  card: { borderRadius: radius.card, overflow: 'hidden' },
  padded: { padding: space.l },
  // The title row has its own padding.
  titled: { paddingTop: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: space.s, minHeight: 52 },
  titleAlone: { paddingHorizontal: space.l },
  // For titles of two lines, which are higher than the row.
  words: { flex: 1, paddingVertical: space.s },
})
