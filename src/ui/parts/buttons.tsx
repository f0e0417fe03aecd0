import { type ReactNode, type Ref, useRef } from 'react'
import { Platform, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { ActivityIndicator } from 'react-native-paper'
import { useEnterStop } from '../forms/enterKey'
import { type Action, useOnce } from '../forms/useOnce'
import { useIsPicking } from '../forms/usePick'
import { radius, space } from '../look/measures'
import type { ColorName } from '../look/palette'
import { useSurface } from '../look/surface'
import { useTheme, useTones } from '../look/theme'
import { bold } from '../look/type'
import { AiryDigits } from './AiryDigits'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'
import { Touch } from './Touch'

interface ButtonProps {
  label: string
  /** The name of an icon, or a drawing of its own. */
  icon?: IconName | ReactNode
  /** An amount behind the label: "Cobrar $1,250.00". */
  money?: string
  /** If it returns a promise, the button is busy until that ends. */
  onPress: Action
  disabled?: boolean
  /** Shows a spinner in place of the label. */
  busy?: boolean
  style?: StyleProp<ViewStyle>
  ref?: Ref<View>
}

interface FaceProps extends ButtonProps {
  background: string
  ink: string
  color: ColorName
  small?: boolean
}

function Button(props: FaceProps) {
  const { label, icon, money, onPress, disabled, busy, style, background, ink, color, small, ref } = props
  const variant = small ? 'labelMedium' : 'labelLarge'
  const [press, isRunning] = useOnce(onPress)
  const isBusy = busy || isRunning
  return (
    <Touch
      ref={ref}
      onPress={press}
      disabled={disabled || isBusy}
      aria-label={money ? `${label} ${money.replaceAll(',', '')}`.trim() : label}
      aria-busy={isBusy}
      style={[styles.button, { backgroundColor: background }, disabled && styles.disabled, style]}
    >
      {isBusy ? (
        <ActivityIndicator size={22} color={ink} />
      ) : (
        <>
          {typeof icon === 'string' ? <Icon name={icon as IconName} size={20} color={color} /> : icon}
          <Text variant={variant} style={[bold, styles.label, { color: ink }]}>
            {label}
            {money && <AiryDigits text={label ? ` ${money}` : money} variant={variant} />}
          </Text>
        </>
      )}
    </Touch>
  )
}

type SolidProps = ButtonProps & { color?: ColorName }

/** The main button of a screen. Only one on each. It is busy while a field waits for a picture, see `usePick`. */
export function MainAction(props: Omit<SolidProps, 'ref'>) {
  const isPicking = useIsPicking()
  const ref = useRef<View>(null)
  useEnterStop(ref, ref, Platform.OS === 'web' && !props.disabled)
  return <SolidAction {...props} ref={ref} busy={props.busy || isPicking} />
}

/** A button that looks like a `MainAction`, for the answers in dialogs. It doesn't wait for pictures. */
export function SolidAction({ color = 'primary', ...props }: SolidProps) {
  const { colors } = useTheme()
  const tones = useTones()
  return (
    <Button
      {...props}
      background={tones[color].solid}
      ink={colors.white}
      color="white"
      style={[styles.main, props.style]}
    />
  )
}

interface SecondActionProps extends ButtonProps {
  /** Tints the button. Without it, it is plain paper. */
  color?: ColorName
  /** The larger letters of the main action. */
  large?: boolean
}

export function SecondAction({ color, large = !color, ...props }: SecondActionProps) {
  const { colors } = useTheme()
  const tones = useTones()
  const { paper } = useSurface()
  return (
    <Button
      {...props}
      background={color ? tones[color].fill : paper}
      ink={color ? tones[color].ink : colors.text}
      color={color ?? 'text'}
      small={!large}
      style={[styles.second, props.style]}
    />
  )
}

/** A button that looks like a link: "Ver todo", "Regístrate". */
export function Link({ label, onPress, color = 'primary', disabled }: ButtonProps & { color?: ColorName }) {
  const [press, isRunning] = useOnce(onPress)
  return (
    <Touch
      onPress={press}
      disabled={disabled || isRunning}
      style={[styles.link, disabled && styles.disabled]}
      hitSlop={space.s}
    >
      <Text variant="labelMedium" color={color} style={bold}>
        {label}
      </Text>
    </Touch>
  )
}

interface IconButtonProps {
  icon: IconName
  /** What it does, for people who can't see the icon. */
  label: string
  onPress: Action
  color?: ColorName
  /** Draws a tinted background, as the scan button beside a search field has. */
  filled?: boolean
  /** White on a round, solid colour: the main action of a page, in its header. */
  solid?: boolean
  disabled?: boolean
  /** Shows a spinner in place of the icon. */
  busy?: boolean
}

export function IconButton(props: IconButtonProps) {
  const { icon, label, onPress, solid, color = solid ? 'primary' : 'text', filled, disabled, busy } = props
  const tones = useTones()
  const [press] = useOnce(onPress)
  return (
    <Touch
      onPress={press}
      disabled={disabled || busy}
      aria-label={label}
      aria-busy={busy}
      style={[
        styles.icon,
        filled && { backgroundColor: tones[color].fill, borderRadius: radius.field },
        disabled && styles.disabled,
      ]}
    >
      {busy ? (
        <ActivityIndicator size={20} color={tones[color].ink} />
      ) : solid ? (
        <View style={[styles.solid, { backgroundColor: tones[color].solid }]}>
          <Icon name={icon} color="white" />
        </View>
      ) : (
        <Icon name={icon} color={color} />
      )}
    </Touch>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: space.l,
    paddingVertical: space.xs,
  },
  main: { minHeight: 56, borderRadius: radius.card },
  second: { minHeight: 48, borderRadius: radius.field, gap: space.s },
  label: { flexShrink: 1, textAlign: 'center' },
  disabled: { opacity: 0.5 },
  link: { minHeight: 44, justifyContent: 'center' },
  icon: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  solid: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
})
