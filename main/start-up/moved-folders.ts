import { accessSync, constants, type Stats, statSync } from 'node:fs'
import { basename, dirname, join, relative, sep } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore, type Places } from '@main/core/config-store'
import { hasTable, inTransaction, sqlite } from '@main/core/database/db'
import { mayHang } from '@main/core/disk-turns'
import { OBS_LOGGER } from '@main/core/logger'
import { app } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type FolderMove, movedPath } from '@shared/utils/moved-path'

/**
 * Watched folders and their files are not among them: what was heard there is known by its disk as well, which is another
 * one now. Their sound is, unless it is the file itself.
 */
const COLUMNS = [
  ['media', 'file_path'],
  ['media', 'wav_file_path'],
  ['link_transcription_task', 'downloaded_file_path'],
  ['watch_task', 'wav_file_path', 'wav_file_path <> file_path'],
]

/** Of two moves that fit, the first one counts. */
interface Moves {
  /** The data folder, and what lies beside it. */
  own: FolderMove[]
  homes: FolderMove[]
  /** Those of the home folders that can't be read any more. */
  gone: FolderMove[]
}

/**
 * Settings and notes name whole paths. Once the data folder has been copied to another computer, account or disk, those
 * of them that lay in it or in the home folder lead on to the copies, and never back into the original. The user's files
 * may be copied later than the data folder, and back again, so each start looks.
 */
export function followMovedFolders(): void {
  const { appDir: data, homeDir: home } = CONFIG.dirs
  try {
    const known = configStore.getValue('places') ?? []
    const unknown = placesInUse().filter((place) => known.every((one) => one.data !== place.data))
    const earlier = [...unknown, ...known].filter((place) => place.data !== data || place.home !== home)
    if (earlier.length > 0) follow(earlier.toReversed())
    const last = known.at(-1)
    if (last?.data === data && last.home === home && unknown.length === 0) return
    configStore.setValue('places', [...earlier, { data, home }])
    if (earlier.length > 0) {
      OBS_LOGGER.info({ event: 'moved-folders', message: 'The data folder has moved', context: { earlier } })
    }
  } catch (error) {
    // On a full disk this waits for a later start. What a damaged library means, its migrations say.
    const context = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'moved-folders', message: 'Moved folders could not be followed', context })
  }
}

function follow(places: Places[]): void {
  const homes = places.flatMap(homeMoves)
  const moves: Moves = {
    own: places.flatMap(ownMoves),
    homes,
    gone: homes.filter(({ from }) => !mayStopUs(from) && !isOpen(from)),
  }
  const picked = configStore.getValue('pickedFolders') ?? []
  // New files can go to a folder that is only made then.
  const folders = picked
    .map((from) => ({ from, to: movedPath(pathOfToday(from, moves), moves.gone) }))
    .filter(({ from, to }) => from !== to)
  CONFIG.moves = [...moves.own, ...folders, ...homes.map(recordingsIn), ...moves.gone]

  if (folders.length > 0) {
    configStore.setValue('pickedFolders', [...new Set(picked.map((path) => movedPath(path, folders)))])
  }
  for (const key of ['modelSaveLocation', 'onnxModelPath'] as const) {
    const path = configStore.getValue(key)
    const moved = path && pathOfToday(path, moves)
    if (moved !== path) configStore.setValue(key, moved)
  }
  moveFiles(moves)
}

function ownMoves({ data }: Places): FolderMove[] {
  const { appDir } = CONFIG.dirs
  const interrupted = (folder: string) => join(dirname(folder), 'recovery')
  const moves = [
    { from: data, to: appDir },
    { from: interrupted(data), to: interrupted(appDir) },
  ]
  return moves.filter(({ from, to }) => from !== to)
}

const homeMoves = ({ home }: Places): FolderMove[] =>
  home && home !== CONFIG.dirs.homeDir ? [{ from: home, to: CONFIG.dirs.homeDir }] : []

/** The usual folder for recordings is that of the present account, whether or not the earlier one is still there. */
function recordingsIn({ from, to }: FolderMove): FolderMove {
  const { audioLocation } = CONFIG.dirs
  return { from: join(from, relative(to, audioLocation)), to: audioLocation }
}

/** A network drive in a home folder, or with an earlier one on it, may hang, and the start with it. */
const mayStopUs = (path: string) => mayHang(path) && !mayHang(CONFIG.dirs.homeDir)

/** What was not copied from a home folder stays where it was: it may be copied later, or that folder be opened to us. */
function pathOfToday(stored: string, { own, homes, gone }: Moves): string {
  // Versions before put one slash more into each path at every start, where the home folder was given with one at its end.
  const path = stored.replace(/\/+/g, '/')
  const inData = movedPath(path, own)
  const copy = movedPath(path, homes)
  if (inData !== path || copy === path) return inData
  if (mayStopUs(copy)) return movedPath(path, gone)
  return isCopy(copy, path) ? copy : path
}

/** Another recording may have the same name. */
function isCopy(copy: string, original: string): boolean {
  const found = look(copy)
  const known = found && !mayStopUs(original) ? look(original) : undefined
  return found !== undefined && (!known?.isFile() || found.size === known.size)
}

function look(path: string): Stats | undefined {
  try {
    return statSync(path, { throwIfNoEntry: false })
  } catch {
    return undefined
  }
}

function isOpen(folder: string): boolean {
  try {
    accessSync(folder, constants.R_OK | constants.X_OK)
    return true
  } catch {
    return false
  }
}

/**
 * Versions before kept no list of places, and a library that was restored may be from elsewhere. But each note has a copy
 * of its sound in the data folder, and so are the models unless the user has picked another folder for them.
 */
function placesInUse(): Places[] {
  const folders = hasTable('media') ? foldersOfCopies() : []
  const models = configStore.getModelSaveLocation()
  const isKnown = configStore.getValue('places') || configStore.getValue('pickedFolders')?.includes(models)
  if (!isKnown && models.endsWith(join(sep, 'data', 'models'))) folders.push(dirname(models))
  return [...new Set(folders)].map((data) => ({ data, home: homeAround(data) }))
}

const foldersOfCopies = () =>
  sqlite
    .prepare<[string], string>(
      `select distinct substr(wav_file_path, 1, place - 1) from
       (select wav_file_path, instr(wav_file_path, ? || id || '-v') place from media) where place > 0`,
    )
    .pluck()
    .all(join(sep, 'caches', 'media-'))

/** Of a data folder in its usual place; else nothing. */
function homeAround(data: string): string {
  const usual = sep + relative(CONFIG.dirs.homeDir, app.getPath('appData'))
  const settings = dirname(dirname(data))
  return basename(data) === 'data' && settings.endsWith(usual) ? settings.slice(0, -usual.length) : ''
}

function moveFiles(moves: Moves): void {
  sqlite.function('path_of_today', (path) => path && pathOfToday(String(path), moves))
  inTransaction(() => {
    for (const [table = '', column, condition = 'true'] of COLUMNS) {
      if (!hasTable(table)) continue
      const moved = `path_of_today(${column})`
      sqlite.exec(`update ${table} set ${column} = ${moved} where ${column} <> ${moved} and ${condition}`)
    }
  })
}
