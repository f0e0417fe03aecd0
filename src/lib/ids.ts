const LETTERS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** 16 letters and digits: unique over all devices of a business without asking anyone. */
export function newId(): string {
  let id = ''
  // Not `crypto.getRandomValues`, which is slower: an import makes hundreds of thousands of ids.
  while (id.length < 16) id += LETTERS[Math.floor(Math.random() * LETTERS.length)]
  return id
}

/**
 * The id of a record that several devices may create, each for itself: the same parts give the same id everywhere.
 * Write such records with `tx.insertOnce`. If people could guess the id, begin it with the owner's id, as in
 * `deriveId(ownerId, 'caja', tiendaId)`: otherwise a former employee could create a record with that id first. He knows the
 * ids of all records that he has seen, so what is added to one later begins with the owner's, too.
 */
export const deriveId = (...parts: [string, ...(string | number)[]]) => parts.join('-')

/**
 * Whether a text can stand in the id of a record. The cloud refuses ids with a slash, those that begin with "__" or are only dots,
 * and what is longer than 1,500 bytes. The app makes none with accents, or with a thousand letters.
 */
export const canBeInId = (text: string): boolean => /^(?!__|\.\.?$)[ -.0-~]{0,1000}$/.test(text)

/** A typed text as a part of a derived id, with other signs in place of those that can't stand there. */
export const textInId = (text: string) =>
  text.replace(/[^a-z0-9]/gi, (sign) => `.${sign.charCodeAt(0).toString(36)}.`).slice(0, 200)
