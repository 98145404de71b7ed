import { dirname, join, relative } from 'node:path'
import { isInside } from '@main/core/files'
import { realLocation } from '@main/core/real-location'
import { findFile, findFiles, MOST_READ, readMarks } from '@main/core/same-file'
import { isLeftOut, isSupportedFile } from '@main/watch/intake/file-kinds'
import { fieldsOf, findTaskOf } from '@main/watch/intake/known-files'
import { createTasksForFiles } from '@main/watch/intake/new-task'
import { forgetOld } from '@main/watch/runs/kept-recordings'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { ScannedFile, WatchConfig } from '@shared/types/watch'

/** A folder can hold thousands, and the file watcher loses reports while the process is busy. */
const FILES_AT_ONCE = 200

/** The user's choice among the files that a folder held already. */
export interface Selection {
  selectedFilePaths: readonly string[]
  allScannedFiles: readonly ScannedFile[]
}

/** Whether the folder could have taken the file in by itself. What a page names may be deleted once it is transcribed. */
export function isOwnMedia(config: WatchConfig, path: string): boolean {
  const { folderPath, recursive } = config
  if (!isSupportedFile(path) || !isInside(folderPath, path) || isLeftOut(config, path)) return false
  return (recursive || dirname(path) === folderPath) && isWhereNamed(folderPath, path)
}

/** Others may write to the folder too, and put a link to one of the user's files where a recording lay. */
export function isWhereNamed(folderPath: string, path: string): boolean {
  const folder = realLocation(folderPath)
  return folder !== undefined && realLocation(path) === join(folder, relative(folderPath, path))
}

/** The chosen files become tasks. The others are marked, and never offered again. */
export async function applySelection(config: WatchConfig, selection: Selection): Promise<void> {
  const offered = new Set(selection.allScannedFiles.map(({ path }) => path))
  if (offered.size === 0) return forgetOld(config)
  const selected = new Set(selection.selectedFilePaths.filter((path) => offered.has(path)))
  // Before the first of them is heard. What has another name by now was not in the list.
  if ((await findFiles([...offered])).size === offered.size) watchConfigDb.noteUndecided(config, false)
  for (const paths of inParts([...selected])) {
    const own = paths.filter((path) => isOwnMedia(config, path))
    await createTasksForFiles(config.id, own)
  }
  const declined = [...offered].filter((path) => !selected.has(path))
  for (const paths of inParts(declined)) await skipFiles(config, paths, declined.length <= MOST_READ)
}

function* inParts(paths: string[]) {
  for (let start = 0; start < paths.length; start += FILES_AT_ONCE) yield paths.slice(start, start + FILES_AT_ONCE)
}

async function skipFiles(config: WatchConfig, paths: string[], mayRead: boolean): Promise<void> {
  const own = paths.filter((path) => isOwnMedia(config, path))
  const known = watchTaskDb.findByFilePaths(own)
  const declined = await Promise.all(
    own.map(async (path) => {
      const file = await findFile(path)
      if (!file || (await findTaskOf(file, known.get(path) ?? []))) return []
      // With another title or date it must not be heard after all, and perhaps deleted.
      return [mayRead ? { ...file, ...(await readMarks(path)) } : file]
    }),
  )
  const mark = { watchConfigId: config.id, status: WatchTaskStatus.Skipped }
  watchTaskDb.createAll(declined.flat().map((file) => ({ ...fieldsOf(file), ...mark })))
}
