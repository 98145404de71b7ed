import { open, rm } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { pathExists, writeFileAtomic } from '@main/core/files'
import { convertSegmentToCaption } from '@shared/export/caption'
import { CaptionFormat, getCaptionFileExtension } from '@shared/export/formats'
import { CaptionFormatMapping } from '@shared/export/writers'
import { errorCode } from '@shared/log/errors'
import type { WatchTask } from '@shared/types/watch'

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

/** Replaces a file of that name, so the user must have been asked. Answers the path. */
export async function exportToFile(task: ExportedTask, format: string, folder: string): Promise<string> {
  const path = join(folder, exportFileName(task, format))
  await writeFileAtomic(path, buildExport(task, format).content)
  return path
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
  const path = await reserveName(folder, stem, extension)
  try {
    await writeFileAtomic(path, content)
    return path
  } catch (error) {
    await rm(path, { force: true })
    throw error
  }
}

/** Creates the file empty, so that no other export can take its name meanwhile. */
async function reserveName(folder: string, stem: string, extension: string): Promise<string> {
  for (let number = 0; ; number++) {
    const path = join(folder, `${stem}${number ? ` (${number})` : ''}.${extension}`)
    try {
      await (await open(path, 'wx')).close()
      return path
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error
    }
  }
}
