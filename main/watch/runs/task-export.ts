import { open, rm } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { pathExists, writeFileAtomic } from '@main/core/files'
import { convertSegmentToCaption } from '@shared/export/caption'
import { CaptionFormat, getCaptionFileExtension } from '@shared/export/formats'
import { CaptionFormatMapping } from '@shared/export/writers'
import { errorCode } from '@shared/log/errors'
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

/** Replaces only what the same task wrote before, and else takes a free name: nobody is there to be asked. */
export async function exportAutomatically(
  task: ExportedTask & Pick<WatchTask, 'exportedFilePath'>,
  format: string,
  folder: string,
): Promise<string> {
  const { stem, extension, content } = buildExport(task, format)
  const earlier = task.exportedFilePath
  const canReplace = earlier && dirname(earlier) === folder && extname(earlier) === `.${extension}`
  if (canReplace && (await pathExists(earlier))) {
    await writeFileAtomic(earlier, content)
    return earlier
  }
  for (let number = 0; ; number++) {
    const path = join(folder, `${stem}${number ? ` (${number})` : ''}.${extension}`)
    if (await writeNewFile(path, content)) return path
  }
}

/** Answers false when the name is taken. Creates the file empty first, so that no other export takes it meanwhile. */
async function writeNewFile(path: string, content: string): Promise<boolean> {
  try {
    await (await open(path, 'wx')).close()
  } catch (error) {
    if (errorCode(error) === 'EEXIST') return false
    throw error
  }
  try {
    await writeFileAtomic(path, content)
    return true
  } catch (error) {
    await rm(path, { force: true })
    throw error
  }
}
