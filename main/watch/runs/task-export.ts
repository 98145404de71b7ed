import { createHash } from 'node:crypto'
import { link, open, writeFile } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { asidePath, sha256OfFile, writeFileAtomic } from '@main/core/files'
import { holdFolder, readText } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { convertSegmentToCaption } from '@shared/export/caption'
import { CaptionFormat, getCaptionFileExtension } from '@shared/export/formats'
import { CaptionFormatMapping } from '@shared/export/writers'
import { errorCode } from '@shared/log/errors'
import type { Segment } from '@shared/types/segment'
import type { WatchExportResult, WatchTask } from '@shared/types/watch'

type ExportedTask = Pick<WatchTask, 'filePath' | 'fileName' | 'transcripts'>

const isFormat = (text: string): text is CaptionFormat => Object.hasOwn(CaptionFormatMapping, text)

function nameParts(filePath: string, wanted: string) {
  const format = isFormat(wanted) ? wanted : CaptionFormat.Text
  return { format, stem: basename(filePath, extname(filePath)), extension: getCaptionFileExtension(format) }
}

export function exportFileName({ filePath }: { filePath: string }, format: string): string {
  const { stem, extension } = nameParts(filePath, format)
  return `${stem}.${extension}`
}

function buildExport({ filePath, fileName, transcripts }: ExportedTask, wanted: string) {
  const { format, stem, extension } = nameParts(filePath, wanted)
  return { stem, extension, content: CaptionFormatMapping[format](convertSegmentToCaption(transcripts), { fileName }) }
}

/** Writes nothing where a file of that name lies, unless the user has agreed to lose it. */
export async function exportToFile(
  task: ExportedTask,
  format: string,
  folder: string,
  mayReplace: boolean,
): Promise<WatchExportResult> {
  const path = join(folder, exportFileName(task, format))
  const { content } = buildExport(task, format)
  if (mayReplace) await writeFileAtomic(path, content)
  else if (!(await writeNewFile(path, content))) return { type: 'conflict', path }
  return { type: 'written', path }
}

const lettersOf = (segments: Segment[] | null) =>
  (segments ?? [])
    .map(({ text }) => text)
    .join('')
    .replace(/\s/g, '')

/** Whether a recorder went on after the earlier words. The last of them may have been heard wrongly, in mid-sentence. */
function goesOn(earlier: Segment[] | null, now: Segment[] | null): boolean {
  const letters = lettersOf(earlier)
  return lettersOf(now).startsWith(letters.slice(0, Math.ceil(letters.length / 2)))
}

/**
 * Replaces only what nobody has worked on since it was written for this very recording. Else it takes a free name, since
 * nobody is there to be asked. Players load what lies beside a file, so where the source stays, the text of one that had
 * its name before makes room.
 */
export function exportAutomatically(
  task: TaskRow,
  format: string,
  folder: string,
  isSourceDeleted: boolean,
): Promise<Pick<TaskRow, 'exportedFilePath' | 'exportedFileHash'>> {
  // Others may put a link to another folder in its place at any moment.
  return holdFolder(folder, (place) => exportInto(place, task, format, folder, isSourceDeleted))
}

/** `place` leads to the open folder. */
async function exportInto(
  place: string,
  task: TaskRow,
  format: string,
  folder: string,
  isSourceDeleted: boolean,
): Promise<Pick<TaskRow, 'exportedFilePath' | 'exportedFileHash'>> {
  const { stem, extension, content } = buildExport(task, format)
  const exportedFileHash = createHash('sha256').update(content).digest('hex')
  const at = (path: string) => join(place, basename(path))
  const holds = async (path: string, hash: string) => (await sha256OfFile(at(path)).catch(() => undefined)) === hash

  const nameBeside = folder === dirname(task.filePath) && !isSourceDeleted ? join(folder, `${stem}.${extension}`) : ''
  const writeUnderFreeName = async (text: string, digest: string, firstNumber: number) => {
    for (let number = firstNumber; ; number++) {
      const path = join(folder, `${stem}${number ? ` (${number})` : ''}.${extension}`)
      // The application may have ended between the writing and the note of it.
      if ((await writeNewFile(at(path), text)) || (await holds(path, digest))) return path
    }
  }
  for (const { id, origin, path, hash, transcripts, updatedAt } of watchTaskDb.findExports(task)) {
    if (dirname(path) !== folder || extname(path) !== `.${extension}`) continue
    const isSame = id === task.id || (origin === task.fileOrigin && goesOn(transcripts, task.transcripts))
    if (!(isSame || path === nameBeside) || !(await holds(path, hash))) continue
    if (!isSame && hash !== exportedFileHash) {
      const exportedFilePath = await writeUnderFreeName(await readText(at(path)), hash, 1)
      watchTaskDb.update(id, { exportedFilePath, updatedAt })
    }
    await writeFileAtomic(at(path), content)
    return { exportedFilePath: path, exportedFileHash }
  }
  return { exportedFilePath: await writeUnderFreeName(content, exportedFileHash, 0), exportedFileHash }
}

/** Answers false when the name is taken. The file appears whole or not at all. */
async function writeNewFile(path: string, content: string): Promise<boolean> {
  const aside = asidePath(path)
  try {
    await writeFile(aside, content, { flush: true })
    // Unlike a renaming, this never replaces a file.
    await link(aside, path)
    return true
  } catch (error) {
    if (errorCode(error) === 'EEXIST') return false
    return await writeInPlace(path, content)
  } finally {
    await removeFile(aside)
  }
}

/** For disks on which a file has one name only, such as memory cards. Whatever else is wrong shows here as well. */
async function writeInPlace(path: string, content: string): Promise<boolean> {
  try {
    // Empty at first, so that no other export takes the name meanwhile.
    await (await open(path, 'wx')).close()
  } catch (error) {
    if (errorCode(error) === 'EEXIST') return false
    throw error
  }
  try {
    await writeFileAtomic(path, content)
    return true
  } catch (error) {
    await removeFile(path)
    throw error
  }
}
