import { memo, type ReactNode, type Ref, useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  Animated,
  Easing,
  KeyboardAvoidingView,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { EnterLeadsOn } from '../forms/enterKey'
import { useUnsaved } from '../forms/unsaved'
import { noOutline, radius, space, useIsWide } from '../look/measures'
import { move } from '../look/motion'
import type { ColorName } from '../look/palette'
import { SurfaceContext } from '../look/surface'
import { useTheme } from '../look/theme'
import { IconButton } from '../parts/buttons'
import { Circle } from '../parts/Circle'
import type { IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { Shade } from './Shade'
import { useFocusReturn, useGivesFocusAway } from './useFocusReturn'
import { Window, type WindowProps } from './Window'

interface SheetProps {
  visible: boolean
  onClose: () => void
  /** Called when it has slid away. */
  onClosed?: () => void
  title: string
  subtitle?: string
  icon?: IconName
  color?: ColorName
  /** Stays at the foot while the content scrolls: the main action. */
  action?: ReactNode
  /** Something is being saved: nothing closes the sheet. */
  busy?: boolean
  /** Something was typed: only the close button closes the sheet then, not a tap beside it or the back key. */
  dirty?: boolean
  /** Set it to false for content that scrolls by itself, like a long list. */
  scroll?: boolean
  /** In wide windows it appears in the middle instead, with room for tables. */
  tables?: boolean
  children?: ReactNode
}

/** Rises from the foot of the window over everything else. Its content is made anew each time it opens. */
export function Sheet({ visible, onClose, onClosed, busy = false, dirty = false, ...content }: SheetProps) {
  useUnsaved(visible && dirty)
  const [progress] = useState(() => new Animated.Value(0))
  const insets = useSafeAreaInsets()
  const isInMiddle = useIsWide() && content.tables
  const [isMounted, setMounted] = useState(visible)
  if (visible && !isMounted) setMounted(true)

  const leave = useEffectEvent(() => {
    if (!isMounted) return
    setMounted(false)
    onClosed?.()
  })
  useEffect(() => {
    move(progress, {
      toValue: visible ? 1 : 0,
      duration: visible ? 280 : 250,
      easing: visible ? Easing.out(Easing.cubic) : Easing.in(Easing.cubic),
    }).start(({ finished }) => {
      if (finished && !visible) leave()
    })
  }, [visible, progress])

  const panel = useRef<View>(null)
  useGivesFocusAway(isMounted && !visible, panel)

  if (!isMounted) return null
  const close = () => {
    if (visible && !busy) onClose()
  }
  const dismiss = () => {
    if (!dirty) close()
  }
  return (
    <SheetWindow name={content.title} closing={!visible} onClose={dismiss}>
      <KeyboardAvoidingView
        behavior="padding"
        style={[
          styles.window,
          isInMiddle && styles.middle,
          { paddingTop: insets.top + space.xl },
          // A late second tap on "Guardar" must not save again while the sheet slides away. In browsers it falls through to
          // the page below, which takes it for a late one, too.
          !visible && styles.closing,
        ]}
      >
        <Animated.View style={[StyleSheet.absoluteFill, { opacity: progress }]}>
          <Shade onPress={dismiss} testID="sheet-shade" />
        </Animated.View>
        <FrozenWhenClosed live={visible}>
          <EnterLeadsOn>
            <Panel
              {...content}
              ref={panel}
              isInMiddle={isInMiddle}
              progress={progress}
              busy={busy}
              onClose={close}
            />
          </EnterLeadsOn>
        </FrozenWhenClosed>
      </KeyboardAvoidingView>
    </SheetWindow>
  )
}

/** The window of a sheet, drawn from when it opens until it has slid away. */
function SheetWindow(props: WindowProps) {
  useFocusReturn()
  return <Window {...props} />
}

/** Stops drawing its content anew while the sheet slides away: the caller may have cleared the record already. */
const FrozenWhenClosed = memo(
  ({ children }: { live: boolean; children: ReactNode }) => children,
  (_, next) => !next.live,
)

type PanelProps = Omit<SheetProps, 'visible' | 'onClosed' | 'dirty' | 'tables'> & {
  progress: Animated.Value
  isInMiddle?: boolean
  ref: Ref<View>
}

function Panel(props: PanelProps) {
  const {
    title,
    subtitle,
    icon,
    color,
    action,
    busy,
    scroll = true,
    children,
    progress,
    isInMiddle,
    onClose,
    ref,
  } = props
  const { colors } = useTheme()
  const insets = useSafeAreaInsets()
  const [height, setHeight] = useState(useWindowDimensions().height)
  const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [height, 0] })
  const foot = { paddingBottom: Math.max(insets.bottom, space.s) + space.l }
  return (
    <Animated.View
      ref={ref}
      // The panel itself has the focus at first, so that no key presses a button.
      tabIndex={-1}
      onLayout={(event) => setHeight(event.nativeEvent.layout.height)}
      style={[
        styles.sheet,
        noOutline,
        { backgroundColor: colors.card },
        isInMiddle ? [styles.panel, { opacity: progress }] : { transform: [{ translateY }] },
      ]}
    >
      {!isInMiddle && <View style={[styles.handle, { backgroundColor: colors.border }]} />}
      <View style={styles.header}>
        {icon && <Circle icon={icon} color={color} size={44} />}
        <View style={styles.grow}>
          <Text variant="titleLarge" role="heading">
            {title}
          </Text>
          {subtitle && (
            <Text variant="bodySmall" color="textSecondary">
              {subtitle}
            </Text>
          )}
        </View>
        <IconButton icon="close" label="Cerrar" onPress={onClose} disabled={busy} />
      </View>
      <SurfaceContext.Provider value="card">
        {scroll ? (
          <ScrollView
            style={styles.scroll}
            contentContainerStyle={[styles.body, !action && foot]}
            keyboardShouldPersistTaps="handled"
          >
            {children}
          </ScrollView>
        ) : (
          <View style={[styles.scroll, !action && { paddingBottom: insets.bottom }]}>{children}</View>
        )}
        {action && <View style={[styles.foot, foot]}>{action}</View>}
      </SurfaceContext.Provider>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  middle: { justifyContent: 'center', paddingBottom: space.xl },
  closing: { pointerEvents: 'none' },
  sheet: {
    width: '100%',
    maxWidth: 560,
    // Gets lower when the phone's keyboard opens; the content scrolls then.
    flexShrink: 1,
    borderTopLeftRadius: radius.sheet,
    borderTopRightRadius: radius.sheet,
  },
  panel: { maxWidth: 760, maxHeight: '90%', borderRadius: radius.sheet, overflow: 'hidden' },
  handle: { alignSelf: 'center', width: 36, height: 4, marginTop: space.m, borderRadius: 2 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 48,
    marginTop: space.m,
    paddingLeft: 20,
    paddingRight: space.s,
  },
  grow: { flex: 1 },
  scroll: { flexShrink: 1 },
  body: { gap: space.l, paddingHorizontal: 20, paddingTop: 20, paddingBottom: space.m },
  foot: { paddingHorizontal: 20, paddingTop: space.l },
})
