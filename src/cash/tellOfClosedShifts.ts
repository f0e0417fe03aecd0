import { listen } from '../lib/appEvents'
import { showAlert } from '../ui'

/** Tells whoever has just changed money of a shift that is already cut what that means. Gives the function that ends it. */
export const startTellingOfClosedShifts = () =>
  listen('onClosedShiftChanged', (notice) => void showAlert('Turno ya cortado', notice))
