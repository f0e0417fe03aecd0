import { createContext, type ReactNode, type RefObject, useContext, useRef } from 'react'
import { type ScrollView, View, type ViewProps } from 'react-native'
import { space } from '../look/measures'
import { isMotionReduced } from '../look/motion'

/** The page that `InView` may scroll. */
export const PageContext = createContext<RefObject<ScrollView | null> | null>(null)

/**
 * What opens below a field is seen as a whole, also above a keyboard: the page scrolls as far as it takes, each time
 * the content gets another height.
 */
export function InView({ children, ...props }: ViewProps & { children: ReactNode }) {
  const page = useContext(PageContext)?.current
  const view = useRef<View>(null)
  const reveal = async () => {
    if (!page || !view.current) return
    const frame = await measure(page.getNativeScrollRef())
    const shown = await measure(view.current)
    if (shown.end <= frame.end) return
    const content = await measure((page as unknown as { getInnerViewRef: () => View }).getInnerViewRef())
    page.scrollTo({
      y: shown.end + space.l - content.top - (frame.end - frame.top),
      animated: !isMotionReduced(),
    })
  }
  return (
    <View ref={view} onLayout={reveal} {...props}>
      {children}
    </View>
  )
}

/** Where something lies in the window. */
const measure = (view: unknown) =>
  new Promise<{ top: number; end: number }>((resolve) => {
    ;(view as View).measureInWindow((_x, top, _width, height) => resolve({ top, end: top + height }))
  })
