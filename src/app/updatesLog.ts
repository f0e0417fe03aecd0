import { readUpdateLog, type UpdateLogEntry } from '../device/updates'

const QUARTER_HOUR = 15 * 60_000

/**
 * The errors and warnings of the latest script updates as text. Where there are none, the last three entries of
 * the log.
 */
export async function checkAndGetUpdatesLogs(maxAge = QUARTER_HOUR): Promise<string | null> {
  try {
    const entries = await readUpdateLog(maxAge)
    const problems = entries.filter(isProblem)
    if (problems.length) return problems.map(inFull).join('\n\n')
    return entries.slice(-3).map(inShort).join('\n') || null
  } catch (error) {
    console.warn('[updatesLog] could not be read', error)
    return null
  }
}

const isProblem = ({ level, message }: UpdateLogEntry) =>
  ['error', 'warn'].includes(level) || /fail|rollback|error/i.test(message)

const head = ({ timestamp, level }: UpdateLogEntry) =>
  `[${new Date(timestamp).toLocaleTimeString()}] [${level}]`

const inShort = (entry: UpdateLogEntry) => `${head(entry)} ${entry.message}`

const inFull = (entry: UpdateLogEntry) =>
  [
    `${head(entry)} [Code: ${entry.code || 'N/A'}] ${entry.message}`,
    ...(entry.stacktrace?.length ? ['Stacktrace:', ...entry.stacktrace] : []),
  ].join('\n')
