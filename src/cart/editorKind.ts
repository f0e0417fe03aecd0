import type { Permission } from '../session/business/permissions'
import type { Refusal } from './useAddToCart'

/** Texts and rules of the editor for one kind of document. */
export interface EditorWords {
  /** Its name inside of a sentence: "compra". Every kind is feminine. */
  one: string
  /** Title of the page, and label of the button that begins the next document: "Nueva Compra". */
  newTitle: string
  /** Label of that button, where it isn't `newTitle`. */
  nextLabel?: string
  /** Title of the page that follows the goods. */
  detailsTitle: string
  clearTitle: string
  /** Question before the document is cleared, in place of the one about "todos los artículos". */
  clearQuestion?: string
  searchLabel: string
  /** Label of the button that saves. */
  action: string
  /** Message when saving fails, in place of the usual one. */
  failure?: string
  /** Title and button of the question whether to leave without saving. */
  leave?: { title: string; action: string }
  /** Products that are created while the editor is open are added to the document, with the pieces that are typed for them. */
  expectsNew?: boolean
  /** Takes kits and services, too. */
  takesAll?: boolean
  /** Tells why an item can't be added, in place of the usual rule against kits and services. */
  refusalOf?: Refusal
}

/** A kind of document that can be edited, too. */
export interface EditorKind extends EditorWords {
  /** "compras" */
  many: string
  editTitle: string
  /** Message once an edit is saved. Without it the page just closes. */
  savedText?: string
  /** Shows the last page after an edit, too. */
  alwaysDone?: boolean
  rights: { create: Permission; edit: Permission }
}
