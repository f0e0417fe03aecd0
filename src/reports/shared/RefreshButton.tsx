import { IconButton } from '../../ui'
import type { Report } from './useReport'

/** For the header of a report. */
export const RefreshButton = ({ isLoading, refresh }: Pick<Report<unknown>, 'isLoading' | 'refresh'>) => (
  <IconButton icon="refresh" label="Actualizar" onPress={refresh} busy={isLoading} />
)
