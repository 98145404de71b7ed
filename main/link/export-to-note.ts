/*
 * Turns the finished transcript of a link task into a library note with a run of its own. Data
 * comes from the task in memory first and from its history row where that has nothing. The ids of
 * note and run are written back to the transcript, and a later export finds its predecessor by
 * them. All of this happens under a lock for the task, because looking for an earlier export and
 * recording a new one must not interleave.
 */
import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { KeyedLock } from '@main/core/keyed-lock'
import { observeOperation } from '@main/core/observe'
import { mediaAction } from '@main/library/media.action'
import { runHistoryAction } from '@main/library/run-history.action'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import type { LinkHistoryTask, LinkTranscript } from '@shared/link/history'
import {
  type LinkExportMode,
  type LinkExportResult,
  type LinkTask,
  LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE as START_ERROR,
} from '@shared/link/task'
import { AudioFileType } from '@shared/types/enums'
import { LinkTranscriptionTranscriptStatus } from '@shared/types/record-status'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { linkTranscriptAction as transcripts } from './history/link-transcript.action'
import { findTaskRow } from './history/task-rows'

/**
 * What an export is called when there was an earlier one. "default" returns before this table is
 * read, with the same word.
 */
const EXPORTED_AGAIN = { default: 'conflict', overwrite: 'overwritten', reExport: 'reExported' } as const

type ExportedNote = Pick<LinkExportResult, 'mediaId' | 'runHistoryId'>

/**
 * Shared by all calls in this process: a lock made anew for each export would hold nobody back.
 */
const exporting = new KeyedLock()

/**
 * Copies a task's transcript into the library. Of a task that was exported before, also a moment ago, "default" only
 * says so.
 */
export function exportTranscriptionToNote(
  taskId: string,
  task: LinkTask | undefined,
  spaceId: number | undefined,
  mode: LinkExportMode = 'default',
): Promise<LinkExportResult> {
  return observeOperation({
    event: 'link-transcription.export-to-note',
    context: { taskId, spaceId, mode },
    handler: (operation) =>
      exporting.run(taskId, async () => {
        const row = findTaskRow(taskId)
        // With "??", a false from the task in memory wins over a true in the row. The path below
        // uses "||", so an empty one also falls back to the row.
        if (task?.skipTranscription ?? row?.skipTranscription) throw new Error('Task transcription was skipped')
        const filePath = task?.downloadedFilePath || row?.downloadedFilePath
        if (!filePath || !existsSync(filePath)) throw new Error(START_ERROR.DOWNLOADED_FILE_NOT_FOUND)
        const transcript = await readTranscript(taskId, task?.transcriptId || row?.transcriptId)
        const existing = await findExport(transcript, spaceId)
        if (existing && mode === 'default') {
          operation.end({ status: 'success', message: 'Transcript export conflict detected', extra: { ...existing } })
          return { type: 'conflict', ...existing }
        }

        const name = task?.recognition?.title || row?.title || basename(filePath) || 'Untitled'
        // Overwriting reuses the note as it is: its name, file and space are not changed, it only
        // gets another run.
        const mediaId =
          existing && mode === 'overwrite'
            ? existing.mediaId
            : (await addMedia(name, filePath, task?.selectedFormat ?? row?.selectedFormat, spaceId ?? row?.spaceId)).id
        const runHistoryId = await addRun(mediaId, { file: filePath, name }, row, segmentsOf(transcript))
        // Comes last, so that an export that fails earlier leaves the transcript pointing to the
        // note it had. After "reExport" the older note is no longer known here.
        await transcripts.updateById(transcript.id, { mediaId, runHistoryId })
        const type = existing ? EXPORTED_AGAIN[mode] : 'created'
        operation.end({ status: 'success', message: 'Transcript exported to note', extra: { type, mediaId } })
        return { type, mediaId, runHistoryId }
      }),
  })
}

/** One that is still being made would give an empty note. */
async function readTranscript(taskId: string, transcriptId?: string | null): Promise<LinkTranscript> {
  // The id that the task names goes first; without one, the transcript is looked up by its task.
  const transcript = await (transcriptId ? transcripts.getById(transcriptId) : transcripts.getByTaskId(taskId))
  if (transcript?.status !== LinkTranscriptionTranscriptStatus.Completed) throw new Error('Transcript not found')
  return transcript
}

/**
 * The note of an earlier export, unless it or its run has been removed. One that was moved to another space could not be
 * shown in this one.
 */
async function findExport(
  { mediaId, runHistoryId }: LinkTranscript,
  spaceId: number | undefined,
): Promise<ExportedNote | undefined> {
  if (!mediaId || !runHistoryId) return undefined
  // Both are awaited without throwing, since a note or run that cannot be read counts as removed.
  // The export then makes a new note instead of failing.
  const [note, run] = await Promise.allSettled([mediaAction.getOne(mediaId), runHistoryAction.getOne(runHistoryId)])
  if (note.status === 'rejected' || run.status === 'rejected') return undefined
  // Without a requested space, the earlier note counts wherever it is now.
  return spaceId === undefined || note.value.spaceId === spaceId ? { mediaId, runHistoryId } : undefined
}

/**
 * A format that is not known counts as sound only, and a space that neither the caller nor the row
 * names becomes 0.
 */
function addMedia(name: string, filePath: string, format?: { hasVideo: boolean } | null, spaceId = 0) {
  const isVideo = format?.hasVideo ?? false
  return mediaAction.addOne({ name, filePath, fileType: AudioFileType.Link, isVideo, spaceId })
}

async function addRun(
  mediaId: number,
  source: { file: string; name: string },
  row: LinkHistoryTask | undefined,
  segments: Segment[],
): Promise<number> {
  // Later entries win: the task's own settings replace the defaults, and the file and name of this
  // export replace whatever the settings hold.
  const params = { ...defaultWhisperParams, ...row?.transcriptionParamsSnapshot, ...source } as TranscribeParams
  const { id } = await runHistoryAction.addOne(mediaId, params)
  await runHistoryAction.finishRun(id, segments)
  return id
}

function segmentsOf({ taskId, segments, fullText, duration }: LinkTranscript): Segment[] {
  // Real segments are kept even when there is a full text too. With neither, the list is empty and
  // the run finishes without text.
  if (segments.length > 0 || !fullText) return segments
  // One segment spans the whole sound: a duration of 7 gives a stop of 700, a missing one 100. A
  // duration of 0 gives 1, so that the segment never has zero length.
  return [{ id: `link-${taskId}-0`, start: 0, stop: Math.max(1, (duration ?? 1) * 100), text: fullText }]
}
