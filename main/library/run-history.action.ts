import { join, resolve } from 'node:path'
import { reuseSoundCopy } from '@main/converter/cache/sound-copies'
import { CONFIG } from '@main/core/config'
import { DB, inTransaction } from '@main/core/database/db'
import { insertInPieces, newestFirst, notDeleted } from '@main/core/database/query-helpers'
import { nowIso } from '@main/core/database/schema/columns'
import { runHistorySchema } from '@main/core/database/schema/library'
import { OBS_LOGGER } from '@main/core/logger'
import { type FileMarks, readMarks } from '@main/core/same-file'
import { cleanWhisperText } from '@main/engines/clean-text'
import { EngineFault } from '@main/engines/failure-key'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { goOnAfter, hasGotFurther, ownerOf } from '@main/engines/half-heard'
import { vocalSeparationBridge } from '@main/engines/ml-engine/vocal-separation-bridge'
import type { Sender } from '@platform'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { I18nKey } from '@shared/i18n/keys'
import type { HeldUpRuns, ListResult, MediaRow, RunHistory, TranslationLines } from '@shared/types/records'
import { type Segment, sortSegmentsChronologically } from '@shared/types/segment'
import type { RealtimeParams, TranscribeParams } from '@shared/types/whisper'
import { findHeldUpRuns, findWaitsFor, noteShortageOfRoom, noteUnusableModel } from './held-up-runs'
import { furthest, withLaterRows } from './kept-words'
import { describeLiveRun } from './live-run'
import { findMediaRow, readMediaRow, summaryOf, updateMediaRow } from './media-rows'
import { RunEdits } from './run-edits'
import { countTries, isQueued, isUntried, listQueuedRuns, queueRuns, requeueRun, unqueueRun } from './run-queue'
import { cleanupWhisperRunResultFile, readWhisperOutput, type WhisperOutput } from './run-result'
import {
  findRun,
  normalizeHistory,
  type RunFields,
  readRun,
  runIdsOfMedia,
  runsOfMedia,
  shownColumns,
  updateRun,
} from './run-rows'

const MOST_TRIES = 2

/** The life of a run: added, started, ended, removed. Every run that is added or ends becomes its media's current one. */
export class RunHistoryAction extends RunEdits {
  /** For each run that still waits, the one that its note showed before. After a restart, the newest whole one serves. */
  private readonly shownBefore = new Map<number, number | null>()

  async getOne(id: number): Promise<RunHistory> {
    return readRun(id)
  }

  async getByMediaId(mediaId: number): Promise<ListResult<RunHistory>> {
    const data = runsOfMedia(mediaId).map(normalizeHistory)
    return { total: data.length, data }
  }

  /** `page` counts from 0. */
  async getAll(size: number, page: number): Promise<ListResult<RunHistory>> {
    const rows = DB.select(shownColumns)
      .from(runHistorySchema)
      .where(notDeleted(runHistorySchema))
      .orderBy(...newestFirst(runHistorySchema))
      .limit(size)
      .offset(page * size)
      .all()
    return { total: await DB.$count(runHistorySchema, notDeleted(runHistorySchema)), data: rows.map(normalizeHistory) }
  }

  async addOne(mediaId: number, params: TranscribeParams): Promise<RunHistory> {
    const [run] = inTransaction(() => this.addAll([{ media: readMediaRow(mediaId), params }]))
    if (!run) throw new Error('[RunHistory] history not found')
    return run
  }

  /** A new run of each media, in their order. It is one step of a transaction. */
  addAll(orders: readonly { media: MediaRow; params: TranscribeParams }[]): RunHistory[] {
    // Without its model, that step is left out, and the note must not claim it.
    const separates = ({ vocalSeparation = false }: TranscribeParams) =>
      vocalSeparation && vocalSeparationBridge.isModelAvailable()
    const rows = orders.map(({ media, params }) => ({
      mediaId: media.id,
      params: { ...normalizeFileEngineParamsForStorage(params), vocalSeparation: separates(params) },
      transcripts: [],
      startDate: nowIso(),
    }))
    const added = insertInPieces(rows, (piece) =>
      DB.insert(runHistorySchema).values(piece).returning(shownColumns).all(),
    )
    const runOf = new Map(added.map((run) => [run.mediaId, run]))
    const queued = orders.flatMap(({ media }) => {
      const run = runOf.get(media.id)
      return run ? { run, media } : []
    })
    for (const { run, media } of queued) {
      this.shownBefore.set(run.id, media.currentRunHistoryId)
      updateMediaRow(media.id, { currentRunHistoryId: run.id })
    }
    queueRuns(queued)
    return queued.map(({ run }) => run)
  }

  /**
   * The runs that an earlier page, or an earlier start, has left in line. Those that had begun go on from where they were.
   * One that was cut off twice without getting further may be the reason, and ends as failed.
   */
  async takeUpQueue(): Promise<RunHistory[]> {
    for (const { run, tries } of listQueuedRuns()) {
      if (hasGotFurther(ownerOf('run', run.id))) requeueRun(run.id)
      else if (tries >= MOST_TRIES) await this.failRun(run.id, run.transcripts, false, 'The run was cut off twice')
    }
    return listQueuedRuns().flatMap(({ run }) => (!run.isFinished && findMediaRow(run.mediaId) ? run : []))
  }

  /** What those of the runs wait for that cannot start; without ids, of all that are in line. */
  findHeldUp(ids?: number[]): Promise<HeldUpRuns> {
    return findHeldUpRuns(ids)
  }

  /** Stores a live session or an import: a run that is finished from the start. */
  async addOneRealtime(
    media: MediaRow,
    transcripts: Segment[],
    translation: TranslationLines,
    session: RealtimeParams,
    runLog: string,
    liveScene?: string,
  ): Promise<RunHistory> {
    return insertRun({
      ...describeLiveRun(media.name, transcripts, session, liveScene),
      mediaId: media.id,
      transcripts,
      translation,
      isFinished: true,
      runDuration: media.fileDuration,
      runLog,
    })
  }

  async run(id: number, page: Sender): Promise<RunHistory | undefined> {
    const run = findRun(id)
    if (!run) return undefined
    countTries(id, 1)
    // A user who loads the page anew says nothing against the file, nor does a computer that shuts down.
    page.onGone((why) => why !== 'crashed' && countTries(id, -1))
    const heardFile = await readHeardFile(run.mediaId)
    // One that has found too little memory left its words to whoever is asked next.
    const ended = runIdsOfMedia(run.mediaId).filter((other) => !isQueued(other))
    goOnAfter(
      ended.map((other) => ownerOf('run', other)),
      ownerOf('run', id),
    )
    // What an earlier try has heard stays, also when this one begins anew.
    const { transcripts } = run
    return updateRun(findRun(id) ?? run, { startDate: nowIso(), transcripts }, heardFile && { heardFile })
  }

  /** A run that leaves the queue unstarted keeps its row, but its note shows the earlier run again. */
  async cancelWaiting(id: number): Promise<void> {
    const shownBefore = this.shownBefore.get(id)
    const run = findRun(id)
    inTransaction(() => {
      // The words of one that was cut off lie with the engine's, which go now. With an end, its note says that it was stopped.
      if (run?.transcripts.length && !run.isFinished && !run.endDate)
        updateRun(run, { transcripts: run.transcripts, endDate: nowIso() })
      unqueueRun(id)
    })
    this.shownBefore.delete(id)
    if (!run || run.isFinished || run.endDate || findMediaRow(run.mediaId)?.currentRunHistoryId !== id) return
    const others = runIdsOfMedia(run.mediaId).filter((other) => other !== id)
    const isWhole = (other: number) => findRun(other)?.isFinished
    const earlier = others.find((other) => other === shownBefore) ?? others.find(isWhole) ?? others[0]
    if (earlier) updateMediaRow(run.mediaId, { currentRunHistoryId: earlier })
  }

  /**
   * Streamed segments win over those of the runner's JSON output. With neither, nobody knows what was said: the run is
   * stored and answered as failed, and the file stays.
   */
  async finishRun(id: number, streamed: Segment[], runJsonPath?: string | null): Promise<RunHistory> {
    const logs = await fileTranscribeAction.getLog(id)
    const output = runJsonPath ? await readOwnOutput(id, runJsonPath) : undefined
    const runResult = output?.summary ? JSON.stringify(output.summary) : null
    const segments = output && streamed.length === 0 ? segmentsInstead(id, output, runJsonPath) : streamed
    if (!segments) {
      const reason = `The transcript could not be read: ${output?.summary?.warnings?.[0] ?? 'run-json is missing or incomplete'}`
      const failedLog = [logs.failedLog, reason].filter(Boolean).join('\n')
      return this.end(id, [], { ...logs, isFinished: false, isFailed: true, failedLog, runResult })
    }

    const outcome = { ...logs, isFinished: true, isFailed: false, runResult }
    const run = this.end(id, sortSegmentsChronologically(segments), outcome, {
      language: output?.summary?.result?.language,
    })
    if (output?.summary && !(await cleanupWhisperRunResultFile(outputPathOf(id)))) {
      OBS_LOGGER.warn({
        event: 'run-history.finishRun.cleanupRunJson',
        message: 'Failed to cleanup whisper run json file',
        context: { id, runJsonPath },
      })
    }
    return run
  }

  /**
   * Keeps what was heard so far. A run that the user stopped is neither finished nor failed. One that only misses its
   * file, its model, or room on the disk, stays in line, as do those that the application's end cuts off. `reason` stands in for the
   * log of an engine that never started.
   */
  async failRun(id: number, segments: Segment[], isManualStop = false, reason?: string): Promise<RunHistory> {
    const logs = await fileTranscribeAction.getLog(id)
    const failedLog = logs.failedLog || (reason ?? logs.failedLog)
    const fault = fileTranscribeAction.getFault(id)
    if (reason === I18nKey.error.diskFull || fault === EngineFault.Room) noteShortageOfRoom(id)
    if (fault === EngineFault.Model) noteUnusableModel(id)
    // The model fitted before other programs took the memory, and may do so again.
    const goesOn = fault === EngineFault.Memory && hasGotFurther(ownerOf('run', id))
    const staysInLine = isManualStop ? fileTranscribeAction.isClosing : goesOn || Boolean(await findWaitsFor(id))
    const heard = furthest(readRun(id).transcripts, segments)
    const outcome = { ...logs, failedLog, isFinished: false, isFailed: !isManualStop && !staysInLine }
    return this.end(id, heard, outcome, { staysInLine, keepsHeard: fault === EngineFault.Memory })
  }

  async updateParams(id: number, changes: Partial<TranscribeParams>): Promise<RunHistory> {
    const run = readRun(id)
    const params = normalizeFileEngineParamsForStorage({ ...run.params, ...changes } as TranscribeParams)
    return updateRun(run, { params })
  }

  async removeOne(id: number): Promise<void> {
    const run = readRun(id)
    const wasCurrent = findMediaRow(run.mediaId)?.currentRunHistoryId === id
    const next = runIdsOfMedia(run.mediaId).find((other) => other !== id) ?? null
    updateRun(run, { deleted: true }, wasCurrent ? { currentRunHistoryId: next } : {})
    unqueueRun(id)
    this.shownBefore.delete(id)
  }

  /** A run leaves the line together with its result: a full disk refuses both or neither. */
  private end(
    id: number,
    transcripts: Segment[],
    outcome: RunFields,
    { language = '', staysInLine = false, keepsHeard = false } = {},
  ): RunHistory {
    const run = readRun(id)
    const now = nowIso()
    // Until a run begins, its start is the time at which it was put in line.
    const startDate = (!isUntried(id) && run.startDate) || now
    // With the time that it took before it was cut off.
    const runDuration = run.runDuration + Math.max(0, Math.floor((Date.parse(now) - Date.parse(startDate)) / 1000))
    const endDate = staysInLine ? null : now
    const editTranscripts = run.editTranscripts && withLaterRows(run.editTranscripts, transcripts)
    const ended = inTransaction(() => {
      if (staysInLine) requeueRun(id)
      else unqueueRun(id, { keepsHeard })
      return updateRun(
        run,
        { ...outcome, transcripts, editTranscripts, speakerDiarizationResult: null, runDuration, startDate, endDate },
        {
          currentRunHistoryId: id,
          summary: summaryOf(editTranscripts ?? transcripts),
          detectedLanguage: language || undefined,
        },
      )
    })
    if (!staysInLine) this.shownBefore.delete(id)
    return ended
  }
}

export const runHistoryAction = new RunHistoryAction()

/** Nothing when another recording has taken its place since its sound was prepared. */
async function readHeardFile(mediaId: number): Promise<FileMarks | undefined> {
  const { filePath, wavFilePath } = findMediaRow(mediaId) ?? {}
  if (!filePath || !wavFilePath) return undefined
  const marks = await readMarks(filePath).catch(() => undefined)
  return wavFilePath === filePath || (await reuseSoundCopy(wavFilePath, filePath)) ? marks : undefined
}

function insertRun(fields: typeof runHistorySchema.$inferInsert): RunHistory {
  return inTransaction(() => {
    const run = DB.insert(runHistorySchema)
      .values({ ...fields, startDate: nowIso() })
      .returning(shownColumns)
      .get()
    updateMediaRow(run.mediaId, { currentRunHistoryId: run.id })
    return run
  })
}

const outputPathOf = (id: number) => join(CONFIG.whisperCpp.outputJsonDir, `${id}.json`)

/** The path comes from a page. Any but the run's own output counts as missing, and is neither read nor deleted. */
async function readOwnOutput(id: number, runJsonPath: string): Promise<WhisperOutput> {
  const isOwn = Number.isInteger(id) && resolve(runJsonPath) === outputPathOf(id)
  return isOwn ? readWhisperOutput(runJsonPath) : { summary: null, segments: null }
}

function segmentsInstead(id: number, { segments }: WhisperOutput, runJsonPath?: string | null): Segment[] | null {
  if (segments?.length) {
    OBS_LOGGER.info({
      event: 'run-history.finishRun.fallbackToJsonSegments',
      message: 'Streaming segments missing, falling back to final JSON segments',
      context: { id, jsonSegmentCount: segments.length, streamingSegmentCount: 0 },
    })
  } else {
    OBS_LOGGER.warn({
      event: 'run-history.finishRun.fallbackToStreaming',
      message: 'JSON segment extraction failed, falling back to streaming segments',
      context: { id, runJsonPath },
    })
  }
  // The runner's file still holds the inventions that were dropped from the streamed segments.
  const { language } = readRun(id).params
  const cleaned = segments?.map((segment) => ({ ...segment, text: cleanWhisperText(segment.text, 'final', language) }))
  return cleaned?.filter(({ text }) => text) ?? null
}
