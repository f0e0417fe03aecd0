import { useWindowDimensions } from 'react-native'
import { COLUMN, space } from '../../ui/look/measures'
import { type TypeVariant, type } from '../../ui/look/type'

/** The width of a character in an amount, as a part of its font size. */
const DIGIT = 0.52

interface Cells {
  /** As they are shown. */
  values: readonly string[]
  variant: TypeVariant
  /** At most so many beside each other. */
  most?: number
  /** What the page keeps free left and right of them. */
  margin?: number
}

/** How many amounts fit beside each other: one that is cut off would read as another amount. */
export function useColumns({ values, variant, most = values.length, margin = space.l }: Cells): number {
  const { width, fontScale } = useWindowDimensions()
  const longest = Math.max(...values.map(({ length }) => length))
  const cell = longest * DIGIT * type[variant].fontSize * fontScale + 2 * space.m
  const fitting = Math.floor((Math.min(width, COLUMN) - 2 * margin) / cell)
  return Math.max(1, Math.min(most, fitting))
}
