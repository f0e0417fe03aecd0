const LETTERS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** 16 letters and digits: unique over all devices of a business without asking anyone. */
export const newId = () =>
  Array.from({ length: 16 }, () => LETTERS[Math.floor(Math.random() * LETTERS.length)]).join('')

/**
 * The id of a record that several devices may make, each for itself: the same parts give the same id everywhere. Write
 * such records with `tx.insertOnce`. An id that can be foretold from records that exist begins with the owner's id, or
 * somebody who once worked here could take it first: `deriveId(ownerId, 'caja', tiendaId)`.
 */
export const deriveId = (...parts: [string, ...(string | number)[]]) => parts.join('-')
