import { type RefObject, useLayoutEffect } from 'react'
import { View, type ViewProps } from 'react-native'

interface ListCellProps extends ViewProps {
  ref: RefObject<View | null>
  index: number
}

/**
 * Holds a row of a long list. Rows that come take the place of rows that have gone, so after some scrolling their
 * elements lie in any order, and the Tab key and screen readers would follow it.
 */
export function ListCell({ index, ...props }: ListCellProps) {
  const { ref } = props
  // biome-ignore lint/correctness/useExhaustiveDependencies: another index is another place
  useLayoutEffect(() => {
    const list = (ref.current as HTMLElement | null)?.parentElement
    if (list) sortWhenAtRest(list)
  }, [index, ref])
  return <View {...props} />
}

const timers = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

function sortWhenAtRest(list: HTMLElement) {
  clearTimeout(timers.get(list))
  timers.set(
    list,
    setTimeout(() => sort(list), 100),
  )
}

function sort(list: HTMLElement) {
  const cells = [...list.children] as HTMLElement[]
  const sorted = [...cells].sort((a, b) => a.offsetTop - b.offsetTop || a.offsetLeft - b.offsetLeft)
  if (sorted.every((cell, index) => cell === cells[index])) return
  // An element that is moved loses the keyboard, so the others are moved around it.
  const current = sorted.findIndex((cell) => cell.contains(document.activeElement))
  sorted.forEach((cell, index) => {
    if (index < current) list.insertBefore(cell, sorted[current]!)
    else if (index > current) list.append(cell)
  })
}
