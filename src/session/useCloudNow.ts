import { cloudNow } from '../database/cloud/cloudTime'
import { useNow } from '../ui/pages/useNow'

/**
 * The present time as `useNow` gives it, by the cloud's clock, by which records are dated. By the date of a phone that is
 * wrong, what was just saved would lie in the future, or long ago.
 */
export const useCloudNow = (read?: (now: number) => number): number => useNow(read, cloudNow)
