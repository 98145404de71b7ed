import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { type Caption, convertSegmentToCaption } from '@shared/export/caption'
import type { CaptionFormat } from '@shared/export/formats'
import { CaptionFormatMapping } from '@shared/export/writers'
import { isI18nKey } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { TranslationLines } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { buildExportFileName, joinDirectoryAndFileName, writeLastExportDirectory } from './export-paths'

export interface ExportFile {
  format: CaptionFormat
  outputDirectory: string
  outputPath: string
  fileName: string
  content: string
  captions: Caption[]
}

/** Answers the path that it wrote, or nothing when it wrote none. */
export type ExportHandler = (file: ExportFile) => Promise<string | null | undefined>

export interface ExportSource {
  segments: readonly Segment[]
  translateSegments?: TranslationLines | null
  /** The file is named after it. */
  name?: string
  /** Writes the file in the dialog's stead. */
  onExport?: ExportHandler
}

export interface ExportChoices {
  format: CaptionFormat
  directory: string
  includeTranslation: boolean
}

const { caption } = I18nKey.transcription

function buildFile(source: ExportSource, { format, directory, includeTranslation }: ExportChoices): ExportFile {
  const captions = convertSegmentToCaption(source.segments, includeTranslation ? source.translateSegments : undefined)
  const fileName = buildExportFileName(source.name ?? '', format)
  const content = CaptionFormatMapping[format](captions, { fileName })
  const outputPath = joinDirectoryAndFileName(directory, fileName)
  return { format, outputDirectory: directory, outputPath, fileName, content, captions }
}

/** Asks before a file of the user's is overwritten. */
export const mayReplace = (fileName: string) =>
  showConfirm({
    title: caption.replace.title,
    body: i18nT(caption.replace.body, { fileName }),
    actionButton: caption.replace.action,
    actionButtonVariant: 'destructive',
  })

const writeFile: ExportHandler = async ({ outputDirectory, outputPath, fileName, content }) => {
  // Writing would make the folder anew, perhaps where a drive was unplugged.
  if (!(await ipcAction.file.exists(outputDirectory))) throw new Error('The folder does not exist')
  if ((await ipcAction.file.exists(outputPath)) && !(await mayReplace(fileName))) return undefined
  await ipcAction.file.writeTextFile(outputPath, content)
  return outputPath
}

function reportExportFailure(thrown: unknown, { format, directory }: ExportChoices): void {
  const error = tryGetErrorMessage(thrown)
  if (isI18nKey(error)) return void sendError(error)
  const extra = { error, format, outputDirectory: directory }
  OBS_LOGGER.error({ event: 'transcription.export.modal', message: 'Failed to export transcription', extra })
  sendError(caption.exportFailed)
}

/** Answers whether a file was written. The source is read only after the last typed words have been stored. */
export async function exportTranscript(readSource: () => ExportSource, chosen: ExportChoices): Promise<boolean> {
  const choices = { ...chosen, directory: chosen.directory.trim() }
  if (!choices.directory) {
    sendError(caption.emptyExportDirectory)
    return false
  }
  try {
    await flushPendingSaves()
    const source = readSource()
    // A running transcript shows rows that are not stored yet, and would be written as an empty file.
    if (source.segments.length === 0 && !source.onExport) throw new Error(caption.nothingToExport)
    const written = await (source.onExport ?? writeFile)(buildFile(source, choices))
    if (!written?.trim()) return false
    writeLastExportDirectory(choices.directory)
    // A desktop without a file manager has the file all the same.
    await showInFolder(written, true).catch(() => {})
    sendSuccess(I18nKey.success.exportSuccess, { variant: 'hud' })
    return true
  } catch (error) {
    reportExportFailure(error, choices)
    return false
  }
}
