import { browserLocalPersistence, indexedDBLocalPersistence } from 'firebase/auth'

/** Where the sign-in is kept between two visits. Private windows may lack the first of these stores. */
export const persistence = [indexedDBLocalPersistence, browserLocalPersistence]
