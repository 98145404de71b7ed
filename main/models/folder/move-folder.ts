import { lstat, mkdir, readdir, rmdir, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isDiskAway } from '@main/core/disks'
import { isInside, pathExists } from '@main/core/files'
import { observeOperation } from '@main/core/observe'
import { hold, isForeign } from '@main/core/open-folder'
import { realLocation } from '@main/core/real-location'
import { removeFile } from '@main/core/remove'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode, isDiskFull } from '@shared/log/errors'
import { MODEL_FOLDER_ENTRIES } from '@shared/models/folder-entries'
import { validateModelMoveDestination } from '@shared/models/move-destination'
import { modelUse } from '../model-use'
import { checkedCopy } from './checked-copy'
import { isModelFolder, removeModelEntry } from './model-entry'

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
      // The empty folder that a missing disk has left is needed for its return.
      if (!(await pathExists(from)) || (await isDiskAway(oldLocation))) {
        return collector.end({ status: 'fail', message: 'Source directory not found' })
      }
      modelUse.assertIdle()

      await mkdir(to, { recursive: true })
      const counts = await hold(from, ({ place: source }) =>
        hold(to, ({ place: target }) => moveEntries(source, target, { from, to, onArrived })),
      )
      // The usual one stays, since only a folder that is there can be picked again.
      if (from !== real(CONFIG.dirs.modelLocation)) await removeIfEmpty(from)

      const context = { ...counts, skippedCount: counts.totalFiles - counts.movedCount }
      collector.end({ status: 'success', message: 'Files moved', context })
    },
  })
}

/** In a shared folder, a colleague's models may be for the colleague alone to replace and to delete. They stay there. */
const isLeftToOwner = (error: unknown) => ['EPERM', 'EACCES'].includes(errorCode(error) ?? '')

interface Move {
  from: string
  to: string
  onArrived: () => void
}

/** `source` and `target` lead to the open folders that `from` and `to` name. */
async function moveEntries(source: string, target: string, { from, to, onArrived }: Move) {
  const entries = await readdir(source)
  const moved: string[] = []
  const made: string[] = []
  movesUnderWay++
  try {
    for (const name of entries) {
      if (!MODEL_FOLDER_ENTRIES.has(name) || !(await pathExists(join(source, name)))) continue
      if (isInside(join(to, name), from)) throw refusal('same-or-nested')
      const isTaken = await pathExists(join(target, name))
      const hasArrived = await copyEntry(name, { source, target, from, made }).catch((error) => {
        if (!isTaken || !isLeftToOwner(error)) throw error
        return false
      })
      if (hasArrived) moved.push(name)
    }
    // Copying to another disk takes minutes, in which a model may have arrived here or a run begun.
    const isNew = (name: string) => MODEL_FOLDER_ENTRIES.has(name) && !entries.includes(name)
    if ((await readdir(source)).some(isNew)) throw new Error(I18nKey.warning.modelPathInUse)
    modelUse.assertIdle()
    onArrived()
  } catch (error) {
    // Gigabytes that nobody would ever find. What lay there before stays.
    for (const name of made.reverse()) await removeMade(join(target, name)).catch(() => {})
    throw isDiskFull(error) ? new Error(I18nKey.download.errors.insufficientSpace, { cause: error }) : error
  } finally {
    movesUnderWay--
  }
  for (const name of moved) {
    await removeModelEntry(join(source, name)).catch((error) => {
      // The models have moved, also out of a disk that can only be read.
      if (!isLeftToOwner(error) && errorCode(error) !== 'EROFS') throw error
    })
  }
  return { totalFiles: entries.length, movedCount: moved.length }
}

interface Copying {
  source: string
  target: string
  from: string
  /** The names of what is new at the target, from its top. */
  made: string[]
  /** Where in the folders this is. */
  below?: string
}

/**
 * The user's own links in the source are followed. A folder at the target receives the contents; files there are replaced.
 * Answers false for what is no model, and stays.
 */
async function copyEntry(name: string, copying: Copying): Promise<boolean> {
  const { from, made, below = '' } = copying
  const [source, target] = [join(copying.source, name), join(copying.target, name)]
  const listed = await lstat(source)
  if (listed.isSymbolicLink() && isForeign(listed)) return false
  return hold(source, async (entry) => {
    const { place, found } = entry
    if (!below && found.isDirectory() && !(await isModelFolder(entry, name))) return false
    const present = await lstat(target, { bigint: true }).catch(() => undefined)
    const original = await stat(place, { bigint: true })
    const isAlreadyThere = present?.dev === original.dev && present.ino === original.ino && original.ino !== 0n
    if (isAlreadyThere) return true
    // A link back into the old folder would look like a copy until that folder is emptied.
    const leadsBack = present?.isSymbolicLink() && isInside(from, real(target))
    if (leadsBack || (present?.isSymbolicLink() && isForeign(present))) await removeFile(target)
    if (!present) made.push(join(below, name))
    if (!found.isDirectory()) {
      await checkedCopy(place, target, { mayShareBytes: true })
      return true
    }
    await mkdir(target, { recursive: true, mode: (found.mode & 0o077) === 0 ? 0o700 : 0o777 })
    await hold(target, async ({ place: openTarget }) => {
      const inner = { source: place, target: openTarget, from, made, below: join(below, name) }
      for (const child of await readdir(place)) await copyEntry(child, inner)
    })
    return true
  })
}

/** Only this one name, and in the folder where it was made, which others may have put a link in the place of by now. */
function removeMade(path: string): Promise<void> {
  return hold(dirname(path), ({ place }) => {
    const made = join(place, basename(path))
    return removeFile(made).catch(() => rmdir(made))
  })
}

async function removeIfEmpty(folder: string): Promise<void> {
  const left = await readdir(folder)
  if (!left.every((name) => FOLDER_LITTER.includes(name))) return
  await Promise.allSettled(left.map((name) => removeFile(join(folder, name))))
  // The models have moved, even if the folder cannot go: it may be the root of a disk.
  await rmdir(folder).catch(() => {})
}
