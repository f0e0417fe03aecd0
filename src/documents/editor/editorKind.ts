import type { Refusal } from '../../sales/cart/useAddToCart'
import type { Permission } from '../../session/business/permissions'

/** What tells the editor of one kind of document from those of the others. */
export interface EditorKind {
  /** Inside of a sentence: "compra", "compras". Every kind is feminine. */
  one: string
  many: string
  rights: { create: Permission; edit: Permission }
  /** Of the page, and on the button that begins the next one: "Nueva Compra". */
  newTitle: string
  /** On that button, where it says something else. */
  nextLabel?: string
  editTitle: string
  /** Of the page that follows the goods. */
  detailsTitle: string
  clearTitle: string
  searchLabel: string
  /** On the button that saves. */
  action: string
  /** What can't be part of it. Without it kits and services can't. */
  refusalOf?: Refusal
}
