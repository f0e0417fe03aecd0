const LETTERS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** 16 letters and digits: unique over all devices of a business without asking anyone. */
export function newId(): string {
  let id = ''
  // An import makes hundreds of thousands.
  while (id.length < 16) id += LETTERS[Math.floor(Math.random() * LETTERS.length)]
  return id
}

/**
 * The id of a record that several devices may make, each for itself: the same parts give the same id everywhere. Write
 * such records with `tx.insertOnce`. An id that can be foretold from records that exist begins with the owner's id, or
 * somebody who once worked here could take it first: `deriveId(ownerId, 'caja', tiendaId)`.
 */
export const deriveId = (...parts: [string, ...(string | number)[]]) => parts.join('-')

/** A typed text as a part of such an id: the cloud takes no slash there, and nothing very long. */
export const textInId = (text: string) =>
  text.replace(/[^a-z0-9]/gi, (sign) => `.${sign.charCodeAt(0).toString(36)}.`).slice(0, 200)
