import { accessSync, constants } from 'node:fs'
import { basename, dirname, join, relative, sep } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore, type Places } from '@main/core/config-store'
import { hasTable, inTransaction, sqlite } from '@main/core/database/db'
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

/**
 * Settings and notes name whole paths. Once the data folder has been copied to another computer, account or disk, those
 * of them that lay in it or in the home folder lead on to the copies, and never back into the original.
 */
export function followMovedFolders(): void {
  const { appDir: data, homeDir: home } = CONFIG.dirs
  try {
    const known = configStore.getValue('places')
    const earlier = (known ?? earlierPlaces()).filter((place) => place.data !== data || place.home !== home)
    const moves = earlier.toReversed().flatMap(movesFrom)
    CONFIG.moves = [...earlier.toReversed().flatMap(recordingsFrom), ...moves]
    const last = known?.at(-1)
    if (last?.data === data && last.home === home) return

    if (moves.length > 0) {
      moveFiles(moves)
      moveSettings(moves)
      OBS_LOGGER.info({ event: 'moved-folders', message: 'The data folder has moved', context: { moves } })
    }
    configStore.setValue('places', [...earlier, { data, home }])
  } catch (error) {
    // On a full disk this waits for a later start. What a damaged library means, its migrations say.
    const context = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'moved-folders', message: 'Moved folders could not be followed', context })
  }
}

function movesFrom({ data, home }: Places): FolderMove[] {
  const { appDir, homeDir } = CONFIG.dirs
  const interrupted = (folder: string) => join(dirname(folder), 'recovery')
  const moves = [
    { from: data, to: appDir },
    { from: interrupted(data), to: interrupted(appDir) },
  ]
  // An account beside ours may still have its files where they were.
  if (home && !isOpen(home)) moves.push({ from: home, to: homeDir })
  return moves.filter(({ from, to }) => from !== to)
}

/** The usual folder for recordings is that of the present account, whether or not the earlier one is still there. */
function recordingsFrom({ home }: Places): FolderMove[] {
  const { homeDir, audioLocation } = CONFIG.dirs
  return home && home !== homeDir ? [{ from: join(home, relative(homeDir, audioLocation)), to: audioLocation }] : []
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
 * Versions before kept no list of places. But each note has a copy of its sound in the data folder, and so are the models
 * unless the user has picked another folder for them.
 */
function earlierPlaces(): Places[] {
  const folders = hasTable('media') ? foldersOfCopies() : []
  const models = configStore.getModelSaveLocation()
  const isPicked = configStore.getValue('pickedFolders')?.includes(models)
  if (!isPicked && models.endsWith(join(sep, 'data', 'models'))) folders.push(dirname(models))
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

function moveFiles(moves: FolderMove[]): void {
  sqlite.function('moved_path', { deterministic: true }, (path) => path && movedPath(String(path), moves))
  inTransaction(() => {
    for (const [table = '', column, condition = 'true'] of COLUMNS) {
      if (!hasTable(table)) continue
      const moved = `moved_path(${column})`
      sqlite.exec(`update ${table} set ${column} = ${moved} where ${column} <> ${moved} and ${condition}`)
    }
  })
}

function moveSettings(moves: FolderMove[]): void {
  for (const key of ['modelSaveLocation', 'onnxModelPath'] as const) {
    const path = configStore.getValue(key)
    if (path) configStore.setValue(key, movedPath(path, moves))
  }
  const picked = configStore.getValue('pickedFolders')
  if (picked) configStore.setValue('pickedFolders', [...new Set(picked.map((path) => movedPath(path, moves)))])
}
