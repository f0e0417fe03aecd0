import type { Permission } from '../session/business/permissions'
import type { Refusal } from './useAddToCart'

/** What the editor of one kind of document says in place of those of the others. */
export interface EditorWords {
  /** Inside of a sentence: "compra". Every kind is feminine. */
  one: string
  /** Of the page, and on the button that begins the next one: "Nueva Compra". */
  newTitle: string
  /** On that button, where it says something else. */
  nextLabel?: string
  /** Of the page that follows the goods. */
  detailsTitle: string
  clearTitle: string
  /** Where it doesn't ask about "todos los artículos". */
  clearQuestion?: string
  searchLabel: string
  /** On the button that saves. */
  action: string
  /** When it can't be saved, in place of the common words. */
  failure?: string
  /** Over the question whether to leave it unsaved, and on the button that does. */
  leave?: { title: string; action: string }
  /** What enters it is often new: products that are made meanwhile come by themselves. */
  expectsNew?: boolean
  /** Kits and services can be part of it, too. */
  takesAll?: boolean
  /** What can't be part of it, where that isn't just kits and services. */
  refusalOf?: Refusal
}

/** A kind of document that can be edited, too. */
export interface EditorKind extends EditorWords {
  /** "compras" */
  many: string
  editTitle: string
  /** Once it was edited. Without it the page just closes. */
  savedText?: string
  /** Its last page comes after an edit, too. */
  alwaysDone?: boolean
  rights: { create: Permission; edit: Permission }
}
