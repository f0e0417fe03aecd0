import { setTimeout as pause } from 'node:timers/promises'
import type { View } from './screen'

const PATIENCE = 15_000
/** How long React takes to draw after an event, in ms. */
const DRAWN = 50
/** The time between two characters of a scan, in ms. */
const SCANNED = 5
/** How long a page may take to notice that no field is active, in ms. */
const SETTLED = 600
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
export function createHand(roots: ReadonlyMap<number, View[]>, activeField: () => number | undefined) {
  const isCovered = ({ props }: View) => props['aria-hidden'] === true || props.activityState === 0
  const inside = (view: View): View[] => (isCovered(view) ? [] : [view, ...view.children.flatMap(inside)])
  const all = () => [...roots.values()].flat().flatMap(inside)
  const propsOf = ({ fiber }: View) =>
    (fiber.stateNode?.canonical?.currentProps ?? {}) as Record<string, ((event: object) => void) | undefined>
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
    propsOf(view)[handler]?.(event)
    await pause(DRAWN)
  }

  const buttons = (views = all()) =>
    views.filter((view) => propsOf(view).onClick && !view.props['aria-disabled'])
  /** What hears the keyboard: the sheet or dialog on top, or else the page. */
  const heardBy = () => {
    const window = all().findLast(({ name }) => /ModalHostView/.test(name))
    return window ? [window] : [...roots.values()].flat()
  }
  /** The active field, also when it is invisible. A field below an open window hears nothing. */
  const findActive = () => {
    const every = (view: View): View[] => [view, ...view.children.flatMap(every)]
    return heardBy()
      .flatMap(every)
      .find(({ tag }) => tag === activeField())
  }

  const strays = (view: View): string[] =>
    view.children.flatMap((child) =>
      child.name === 'RCTRawText' && !/Text/.test(view.name) ? [textOf(child)] : strays(child),
    )

  return {
    /** Texts outside of any `Text` component, which a real phone refuses to draw. */
    strayTexts: () => [...roots.values()].flat().flatMap(strays),
    sees: (text: Name) =>
      find(`"${text}"`, (views) =>
        views.find((view) => view.name === 'RCTText' && isCalled(text, textOf(view))),
      ),
    /** Presses the button with this name; of several the last one, which lies on top. */
    async press(name: Name) {
      await tell(
        await find(`A button "${name}"`, () => buttons().findLast((view) => isCalled(name, nameOf(view)))),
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
    /** A scanner is a keyboard: it types into the active field. Where none is, its Enter presses the first button. */
    async scan(code: string) {
      await pause(SETTLED)
      for (let length = 1; length <= code.length; length++) {
        const field = findActive()
        const typed = { text: code.slice(0, length), eventCount: length, target: field?.tag }
        if (field) propsOf(field).onChange?.({ ...EVENT, nativeEvent: typed })
        await pause(SCANNED)
      }
      const field = findActive()
      if (field) await tell(field, 'onSubmitEditing', { ...EVENT, nativeEvent: { text: code } })
      else await tell(buttons(heardBy().flatMap(inside))[0]!, 'onClick')
    },
  }
}
