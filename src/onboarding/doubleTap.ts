import { pause } from '../lib/slices'

/**
 * Waits for the second half of a double tap. Buttons that bring another page stay busy for so long: that half would
 * press whatever takes their place.
 */
export const secondTap = () => pause(400)
