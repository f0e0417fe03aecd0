import { type ReactNode, useState } from 'react'
import { Pager } from '../../../ui'

interface PagedProps<T> {
  items: readonly T[]
  size?: number
  children: (items: readonly T[], first: number) => ReactNode
}

/** Shows a list page by page, as a file may have thousands of rows. */
export function Paged<T>({ items, size = 10, children }: PagedProps<T>) {
  const [page, setPage] = useState(1)
  const pages = Math.ceil(items.length / size)
  const first = (page - 1) * size
  return (
    <>
      {children(items.slice(first, first + size), first)}
      <Pager page={page} pages={pages} onChange={setPage} />
    </>
  )
}
