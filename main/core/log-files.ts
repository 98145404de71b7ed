/*
 * Chooses a dictation log from the log folder: by today's name first, then by the time of the last
 * change, and with the main log as the last resort.
 */
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from './config'
import { pathExists } from './files'
import { localDay } from './log-file'
import { logFile } from './logger'

export const getDictationLogFileName = () => `dictation-${localDay()}.log`

export async function findLatestDictationLogPath(): Promise<string | null> {
  // Any real time beats this start value, and `path` stays null when nothing matches.
  let latest = { path: null as string | null, mtimeMs: Number.NEGATIVE_INFINITY }
  // A folder that cannot be read counts as empty.
  for (const name of await readdir(CONFIG.dirs.logDir).catch(() => [])) {
    const path = join(CONFIG.dirs.logDir, name)
    // A file that vanishes after the listing is skipped instead of failing the search.
    const stats = /^dictation-.*\.log$/.test(name) ? await stat(path).catch(() => undefined) : undefined
    if (stats?.isFile() && stats.mtimeMs > latest.mtimeMs) latest = { path, mtimeMs: stats.mtimeMs }
  }
  return latest.path
}

/** Today's dictation log, else the latest one, else the main log, which holds dictation's records too. */
export async function resolveDictationLogPath(): Promise<string | null> {
  const today = join(CONFIG.dirs.logDir, getDictationLogFileName())
  if (await pathExists(today)) return today
  return (await findLatestDictationLogPath()) ?? ((await pathExists(logFile.path)) ? logFile.path : null)
}
