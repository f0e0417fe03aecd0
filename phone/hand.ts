import { setTimeout as pause } from 'node:timers/promises'
import type { View } from './screen'

const PATIENCE = 15_000
/** React draws what an event has changed a moment later. */
const DRAWN = 50
const EVENT = { nativeEvent: {}, stopPropagation() {}, preventDefault() {}, persist() {} }

type Name = string | RegExp
const isCalled = (name: Name, text: string) => (typeof name === 'string' ? name === text : name.test(text))

/** What a view says. The glyphs of icons lie beyond all letters. */
export const textOf = ({ name, props, children }: View): string =>
  (name === 'RCTRawText' ? String(props.text) : children.map(textOf).join('')).replace(
    /[\u{F0000}-\u{FFFFF}]/gu,
    '',
  )

/** Presses and types by what stands on the screen, as a finger would. */
export function createHand(roots: ReadonlyMap<number, View[]>) {
  const isCovered = ({ props }: View) => props['aria-hidden'] === true || props.activityState === 0
  const inside = (view: View): View[] => (isCovered(view) ? [] : [view, ...view.children.flatMap(inside)])
  const all = () => [...roots.values()].flat().flatMap(inside)
  const propsOf = ({ fiber }: View) => fiber.stateNode?.canonical?.currentProps ?? {}
  const nameOf = (view: View) => String(view.props.accessibilityLabel ?? textOf(view)).trim()

  async function find(what: string, search: (views: View[]) => View | undefined) {
    const end = Date.now() + PATIENCE
    for (;;) {
      const found = search(all())
      if (found) return found
      if (Date.now() > end) throw new Error(`${what} is not on the screen, but ${texts().join(' | ')}`)
      await pause(20)
    }
  }
  const texts = () => all().flatMap((view) => (view.name === 'RCTText' ? textOf(view) || [] : []))
  const tell = async (view: View, handler: string, event: object = EVENT) => {
    const listener = propsOf(view)[handler] as ((event: object) => void) | undefined
    listener?.(event)
    await pause(DRAWN)
  }

  const strays = (view: View): string[] =>
    view.children.flatMap((child) =>
      child.name === 'RCTRawText' && !/Text/.test(view.name) ? [textOf(child)] : strays(child),
    )

  return {
    /** A phone refuses to draw a text that lies in no `Text`. */
    strayTexts: () => [...roots.values()].flat().flatMap(strays),
    sees: (text: Name) =>
      find(`"${text}"`, (views) =>
        views.find((view) => view.name === 'RCTText' && isCalled(text, textOf(view))),
      ),
    /** The last one of that name: it lies on top. */
    async press(name: Name) {
      const isEnabled = (view: View) => propsOf(view).onClick && !view.props['aria-disabled']
      await tell(
        await find(`A button "${name}"`, (views) =>
          views.findLast((view) => isEnabled(view) && isCalled(name, nameOf(view))),
        ),
        'onClick',
      )
    },
    async type(name: Name, text: string) {
      const field = await find(`A field "${name}"`, (views) =>
        views.findLast(
          ({ name: kind, props }) =>
            /TextInput/.test(kind) && isCalled(name, String(props.accessibilityLabel ?? props.placeholder)),
        ),
      )
      await tell(field, 'onFocus')
      await tell(field, 'onChange', { ...EVENT, nativeEvent: { text, eventCount: 1, target: field.tag } })
    },
  }
}
