import { MINUTE } from '../../lib/dates'
/** How long a shift went on: "45 min", "26h 5m". */
export function formatDuration(start: number, end: number): string {
  if (!start || !end || end < start) return 'Turno de corte'
  const minutes = Math.floor((end - start) / MINUTE)
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}
