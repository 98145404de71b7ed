import { lstat, mkdir, readdir, rm, rmdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { isInside, pathExists } from '@main/core/files'
import { observeOperation } from '@main/core/observe'
import { realLocation } from '@main/core/real-location'
import { I18nKey } from '@shared/i18n/keys'
import { MODEL_FOLDER_ENTRIES } from '@shared/models/folder-entries'
import { validateModelMoveDestination } from '@shared/models/move-destination'
import { modelUse } from '../model-use'
import { checkedCopy } from './checked-copy'

/** What file managers leave in any folder. */
const FOLDER_LITTER = ['.DS_Store', 'Thumbs.db', 'desktop.ini']

let movesUnderWay = 0
export const isMovingModels = () => movesUnderWay > 0

const real = (path: string) => realLocation(path) ?? path
const refusal = (reason: string) => new Error(`Cannot move model folder to same or nested destination: ${reason}`)

/**
 * Nothing is deleted before everything has arrived and `onArrived` has stored the new place, so a move that fails or is
 * cut off leaves every model where the application looks for it.
 */
export function moveFolderFilesToNewLocation(
  oldLocation: string,
  newLocation: string,
  onArrived: () => void,
): Promise<void> {
  return observeOperation({
    event: 'file.move-folder-files',
    context: { oldLocation, newLocation },
    handler: async (collector) => {
      collector.addMessage('Start moving files')
      const check = validateModelMoveDestination(oldLocation, newLocation)
      if (!check.valid) throw refusal(check.reason)
      const [from, to] = [real(oldLocation), real(newLocation)]
      if (isInside(from, to)) throw refusal('same-or-nested')
      if (!(await pathExists(from))) return collector.end({ status: 'fail', message: 'Source directory not found' })
      modelUse.assertIdle()

      const entries = await readdir(from)
      const moved: string[] = []
      const made: string[] = []
      await mkdir(to, { recursive: true })
      movesUnderWay++
      try {
        for (const name of entries) {
          if (!MODEL_FOLDER_ENTRIES.has(name) || !(await pathExists(join(from, name)))) continue
          if (isInside(join(to, name), from)) throw refusal('same-or-nested')
          await copyEntry(join(from, name), join(to, name), from, made)
          moved.push(name)
        }
        // Copying to another disk takes minutes, in which a model may have arrived here or a run begun.
        const isNew = (name: string) => MODEL_FOLDER_ENTRIES.has(name) && !entries.includes(name)
        if ((await readdir(from)).some(isNew)) throw new Error(I18nKey.warning.modelPathInUse)
        modelUse.assertIdle()
        onArrived()
      } catch (error) {
        // Gigabytes that nobody would ever find. What lay there before stays.
        for (const path of made) await rm(path, { recursive: true, force: true }).catch(() => {})
        throw error
      } finally {
        movesUnderWay--
      }
      for (const name of moved) await rm(join(from, name), { recursive: true })
      await removeIfEmpty(from)

      const counts = { totalFiles: entries.length, movedCount: moved.length }
      const context = { ...counts, skippedCount: entries.length - moved.length }
      collector.end({ status: 'success', message: 'Files moved', context })
    },
  })
}

/**
 * Links in the source are followed. A folder at the target receives the contents; files there are replaced. What is new
 * there is added to `made`.
 */
async function copyEntry(source: string, target: string, oldFolder: string, made: string[]): Promise<void> {
  const original = await stat(source, { bigint: true })
  const present = await lstat(target, { bigint: true }).catch(() => undefined)
  const isAlreadyThere = present?.dev === original.dev && present.ino === original.ino && original.ino !== 0n
  if (isAlreadyThere) return
  // A link back into the old folder would look like a copy until that folder is emptied.
  if (present?.isSymbolicLink() && isInside(oldFolder, real(target))) await rm(target)
  if (!present) made.push(target)
  if (!original.isDirectory()) return checkedCopy(source, target, { mayShareBytes: true })
  await mkdir(target, { recursive: true })
  for (const name of await readdir(source)) await copyEntry(join(source, name), join(target, name), oldFolder, made)
}

async function removeIfEmpty(folder: string): Promise<void> {
  const left = await readdir(folder)
  if (!left.every((name) => FOLDER_LITTER.includes(name))) return
  await Promise.allSettled(left.map((name) => rm(join(folder, name))))
  // The models have moved, even if the folder cannot go: it may be the root of a disk.
  await rmdir(folder).catch(() => {})
}
