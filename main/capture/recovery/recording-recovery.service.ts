import { randomUUID } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { assertDisk, isDiskAway } from '@main/core/disks'
import { isInside, pathExists, sizeOfFile, sweepAside, writeFileAtomic } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { readText } from '@main/core/open-folder'
import { lendFile } from '@main/core/open-place'
import { belowChosen } from '@main/core/real-location'
import { removeFile, removeTree } from '@main/core/remove'
import { AUDIO_ARCHIVE_PRESETS, DEFAULT_AUDIO_ARCHIVE_PRESET } from '@shared/constants/audio-archive'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RecordingMode } from '@shared/types/enums'
import type {
  DiscardResult,
  PendingRecording,
  RecordingRecoverySession,
  RecoveryResult,
  TempFileStrategy,
} from '@shared/types/recording'
import type { Media } from '@shared/types/records'
import { parseRecord } from '@shared/utils/parse-record'
import { recoveredName, writeUnderFreeName } from '../recorder/free-name'
import { addRecordingNote, isNote } from './recording-note'
import { folderOfStrategy, USER_DATA_FOLDER, withPathsOfToday } from './recovery-folders'
import { RecordingRecoveryIndexService, recordingRecoveryIndexService, type SessionEntry } from './session-index'
import { type SessionText, SessionTexts, type TextChange } from './session-texts'

export interface NewRecording
  extends Pick<
    RecordingRecoverySession,
    'scene' | 'recordingMode' | 'saveLocation' | 'tempFileName' | 'finalFileName' | 'audioArchivePreset' | 'rawPcm'
  > {
  tempFileStrategy?: TempFileStrategy
  tempFilePath?: string
  finalFilePath?: string
  mimeType?: string
}

const ENDED = ['completed', 'cancelled', 'recovered']

type MediaKind = Pick<NewRecording, 'recordingMode' | 'rawPcm' | 'audioArchivePreset' | 'saveLocation'>

function convertRecording(
  { recordingMode, rawPcm, audioArchivePreset }: Omit<MediaKind, 'saveLocation'>,
  inputPath: string,
  outputPath: string,
): Promise<void> {
  if (recordingMode === RecordingMode.Video) return ffmpegAction.convertToMp4(inputPath, outputPath)
  const isWav = extname(outputPath).toLowerCase() === '.wav'
  const preset = audioArchivePreset ?? (isWav ? AUDIO_ARCHIVE_PRESETS.Lossless : DEFAULT_AUDIO_ARCHIVE_PRESET)
  return rawPcm
    ? ffmpegAction.convertRawPcmToAudioArchive(inputPath, outputPath, rawPcm, preset)
    : ffmpegAction.convertToAudioArchive(inputPath, outputPath, preset)
}

/**
 * Makes the final file from the temporary one, whatever that holds. Answers the path that was free for it. Where others
 * may write to the save folder, a link of theirs in it would have one of the user's own recordings saved there.
 */
export async function makeFinalFile(
  kind: MediaKind,
  tempFilePath: string,
  finalFilePath: string,
  nameOf?: typeof recoveredName,
): Promise<string> {
  await assertDisk(finalFilePath)
  const sound = belowChosen(USER_DATA_FOLDER, belowChosen(kind.saveLocation, tempFilePath))
  return lendFile(sound, (source) =>
    writeUnderFreeName(finalFilePath, (path) => convertRecording(kind, source, path), nameOf),
  )
}

/**
 * The file says what is true, except where the recording lies: others may write to the save folder, but not to the index,
 * and the temporary file is deleted in the end.
 */
async function readSession(entry: SessionEntry): Promise<RecordingRecoverySession | undefined> {
  const { sessionId, sessionFilePath, tempFilePath, saveLocation } = entry
  const session = parseRecord(await readText(sessionFilePath).catch(() => ''))
  const isWhole = typeof session?.sessionId === 'string' && typeof session.tempFilePath === 'string'
  if (!isWhole) return undefined
  return {
    ...withPathsOfToday(session),
    sessionId,
    sessionFilePath,
    tempFilePath,
    saveLocation,
  } as RecordingRecoverySession
}

/**
 * What there is of a recording's sound; nothing while that is out of reach. The drive that holds it may come back, and
 * leaves an empty folder at its mount point meanwhile.
 */
async function readSoundBytes({ tempFilePath }: Pick<SessionEntry, 'tempFilePath'>): Promise<number | undefined> {
  const isInReach = await pathExists(dirname(tempFilePath))
  return isInReach ? sizeOfFile(tempFilePath).catch(() => undefined) : undefined
}

/**
 * What there is of a final file that was made, but did not become a note before the application ended; nothing while that
 * is out of reach.
 */
async function readBytesWithoutNote({ finalFilePath }: RecordingRecoverySession): Promise<number | undefined> {
  if (isNote(finalFilePath)) return 0
  return (await isDiskAway(finalFilePath)) ? undefined : sizeOfFile(finalFilePath).catch(() => undefined)
}

const hasWords = (text?: SessionText) => text !== undefined && text.segments.length > 0

/** Keeps a record of every recording until its final file is made, so that none is lost with the process. */
export class RecordingRecoveryService {
  private readonly index: RecordingRecoveryIndexService
  /** Recordings that still grow, or are being converted: nobody else may take their files. */
  private readonly busy = new Set<string>()
  private readonly changes = new KeyedLock()
  private readonly texts: SessionTexts

  constructor(private readonly userData = USER_DATA_FOLDER) {
    this.texts = new SessionTexts(userData)
    this.index =
      userData === USER_DATA_FOLDER ? recordingRecoveryIndexService : new RecordingRecoveryIndexService(userData)
  }

  async createSession(input: NewRecording): Promise<RecordingRecoverySession> {
    const { saveLocation, tempFileName, finalFileName, tempFileStrategy } = input
    const sessionId = randomUUID()
    const now = new Date().toISOString()
    const folder = folderOfStrategy(this.userData, saveLocation, tempFileStrategy)
    const tempDirPath = folder && join(folder, sessionId)
    const session: RecordingRecoverySession = {
      sessionId,
      scene: input.scene,
      recordingMode: input.recordingMode,
      status: 'recording',
      startedAt: now,
      updatedAt: now,
      saveLocation,
      tempDirPath,
      tempFilePath: tempDirPath
        ? join(tempDirPath, tempFileName)
        : (input.tempFilePath ?? join(saveLocation, tempFileName)),
      tempFileName,
      finalFileName,
      finalFilePath: input.finalFilePath ?? join(saveLocation, finalFileName),
      sessionFilePath: tempDirPath
        ? join(tempDirPath, 'session.json')
        : this.index.getCentralSessionFilePath(sessionId),
      mimeType: input.mimeType ?? null,
      lastStopReason: null,
      lastError: null,
      audioArchivePreset: input.audioArchivePreset,
      rawPcm: input.rawPcm,
    }
    await mkdir(dirname(session.tempFilePath), { recursive: true })
    this.busy.add(sessionId)
    try {
      await this.store(session)
    } catch (error) {
      this.busy.delete(sessionId)
      throw error
    }
    return session
  }

  async markFinalizing(sessionId: string, stopReason?: string): Promise<void> {
    this.busy.add(sessionId)
    await this.update(sessionId, ({ lastStopReason }) => ({
      status: 'finalizing',
      lastStopReason: stopReason ?? lastStopReason,
    }))
  }

  /** The recording has ended, and is offered from now on, unless its live session still adds words. */
  async markFailed(sessionId: string, error: unknown, stopReason?: string): Promise<void> {
    await this.update(sessionId, ({ lastStopReason }) => ({
      status: 'failed',
      lastStopReason: stopReason ?? lastStopReason,
      lastError: tryGetErrorMessage(error),
    }))
    if (!this.texts.isHeld(sessionId)) this.busy.delete(sessionId)
  }

  /** For a recording that nobody is left to save, and in which nothing went wrong. */
  async leaveSession(sessionId: string, stopReason: string): Promise<void> {
    await this.update(sessionId, () => ({ lastStopReason: stopReason }))
    this.busy.delete(sessionId)
  }

  /** From now on the recording has words, and is complete only when they are a note. */
  keepText(...text: Parameters<SessionTexts['begin']>): void {
    this.texts.begin(...text)
  }

  addText(sessionId: string, change: TextChange): void {
    this.texts.add(sessionId, change)
  }

  /** Whether words would be lost with this process, for want of room on the disk. */
  hasUnwrittenText(): Promise<boolean> {
    return this.texts.hasUnwritten()
  }

  /** Makes the final file of a recording that has ended, and answers its path. What can't be saved is offered. */
  async saveSession(session: RecordingRecoverySession): Promise<string> {
    const { sessionId, tempFilePath, finalFilePath } = session
    try {
      await this.markFinalizing(sessionId)
      const savedPath = await makeFinalFile(session, tempFilePath, finalFilePath)
      // A temporary file that can't be deleted is offered for that, and the recording is saved all the same.
      await this.completeSession(sessionId, savedPath).catch((error) => this.markFailed(sessionId, error))
      return savedPath
    } catch (error) {
      await this.markFailed(sessionId, error)
      throw error
    }
  }

  /** The final file is made. Whether it also became a note, the next start looks. */
  async completeSession(sessionId: string, finalFilePath: string): Promise<void> {
    const session = await this.find(sessionId)
    // First, for the file may have got another name than it was to have.
    await this.update(sessionId, () => ({ finalFilePath }))
    if (session) await removeFile(session.tempFilePath)
  }

  /** Of a live session that is over. Answers nothing without its saved file: its words are offered with the recording. */
  async makeNote(sessionId: string, savedPath?: string): Promise<Media | undefined> {
    try {
      const text = await this.texts.read(sessionId)
      if (!text || !savedPath) return undefined
      const media = await addRecordingNote(text.session, savedPath, { text })
      await this.forget(text.session)
      return media
    } finally {
      this.busy.delete(sessionId)
    }
  }

  async cancelSession(sessionId: string): Promise<void> {
    // What was said outlives its sound.
    if (hasWords(await this.texts.read(sessionId))) return this.leaveSession(sessionId, 'no-sound')
    const session = await this.find(sessionId)
    if (session) await this.discard(session)
    this.busy.delete(sessionId)
  }

  async listPendingSessions(): Promise<PendingRecording[]> {
    const pending: PendingRecording[] = []
    for (const entry of await this.index.listSessions()) {
      if (this.busy.has(entry.sessionId)) continue
      const soundBytes = await readSoundBytes(entry)
      const session = await this.findWhole(entry)
      if (!session) {
        if (soundBytes !== undefined) await this.index.removeSession(entry.sessionId)
        continue
      }
      // The application was killed while it made the final file, and some of that lies hidden beside it. Once that was
      // made, its sound has gone, and nobody needs to ask a disk that may hang by now.
      if (session.status === 'finalizing' && soundBytes) {
        await sweepAside(session.outputFolder ?? session.saveLocation, performance.timeOrigin)
      }
      const bytesLeft = ENDED.includes(session.status) ? 0 : soundBytes || (await readBytesWithoutNote(session))
      if (bytesLeft || hasWords(await this.texts.read(entry.sessionId))) {
        // Where only the note is missing, the sound lies in its final file. "0 B" would ask to be deleted.
        const tempFileSize = bytesLeft || (await sizeOfFile(session.finalFilePath).catch(() => 0))
        pending.push({ ...session, tempFileSize })
      } else if (soundBytes !== undefined && bytesLeft !== undefined) {
        // A full disk has no room for a shorter index either, and the next start forgets it. Others wait to be offered.
        await this.forget(session).catch(() => {})
      }
    }
    return pending
  }

  /** Each goes into the folder that it was meant for, or all into another one, and becomes the note that it would be. */
  async recoverSessions(
    sessionIds: readonly string[],
    { targetDirectory, spaceId }: { targetDirectory?: string; spaceId?: number } = {},
  ): Promise<RecoveryResult> {
    const result: RecoveryResult = { recovered: [], failed: [] }
    await this.handleEach(sessionIds, result.failed, async (session) => {
      const { sessionId } = session
      const text = await this.texts.read(sessionId)
      const soundBytes = await readSoundBytes(session)
      const hasSound = Boolean(soundBytes)
      if (!hasSound && !text && !(await readBytesWithoutNote(session))) {
        // The next list forgets it, unless its disk may come back.
        result.failed.push({ sessionId, message: 'Temp recording file not found' })
        return
      }
      // Without its sound, the final file was made already, or the words are all that is left.
      const outputPath = hasSound ? await this.convertAnew(session, targetDirectory) : session.finalFilePath
      const media = await addRecordingNote(session, outputPath, { text, spaceId }).catch(async (error) => {
        // It is offered again, and would then be there twice.
        if (hasSound) await removeFile(outputPath)
        throw error
      })
      if (soundBytes !== undefined) await this.discard(session)
      else await this.texts.forget(sessionId)
      result.recovered.push({ sessionId, outputPath, outputDirectoryPath: dirname(outputPath), mediaId: media.id })
    })
    return result
  }

  async discardSessions(sessionIds: readonly string[]): Promise<DiscardResult> {
    const result: DiscardResult = { discarded: [], failed: [] }
    await this.handleEach(sessionIds, result.failed, async (session) => {
      await this.discard(session)
      result.discarded.push(session.sessionId)
    })
    return result
  }

  private async convertAnew(session: RecordingRecoverySession, targetDirectory?: string): Promise<string> {
    const target = targetDirectory ? join(targetDirectory, session.finalFileName) : session.finalFilePath
    await assertDisk(target)
    await mkdir(dirname(target), { recursive: true })
    // Should this be killed, the next start sweeps there.
    await this.update(session.sessionId, () => ({ status: 'finalizing', outputFolder: dirname(target) }))
    return makeFinalFile(session, session.tempFilePath, target, recoveredName)
  }

  private async handleEach(
    sessionIds: readonly string[],
    failed: RecoveryResult['failed'],
    handle: (session: RecordingRecoverySession) => Promise<void>,
  ): Promise<void> {
    for (const sessionId of sessionIds) {
      const entry = (await this.index.listSessions()).find((each) => each.sessionId === sessionId)
      const session = entry && (await this.findWhole(entry))
      if (!session || this.busy.has(sessionId)) {
        failed.push({ sessionId, message: 'Recovery session not found' })
        continue
      }
      this.busy.add(sessionId)
      try {
        await handle(session)
      } catch (error) {
        failed.push({ sessionId, message: tryGetErrorMessage(error) })
        await this.markFailed(sessionId, error)
      } finally {
        this.busy.delete(sessionId)
      }
    }
  }

  private async find(sessionId: string): Promise<RecordingRecoverySession | undefined> {
    const entry = (await this.index.listSessions()).find((each) => each.sessionId === sessionId)
    return entry && readSession(entry)
  }

  /** The words also know a recording whose drive is gone. */
  private async findWhole(entry: SessionEntry): Promise<RecordingRecoverySession | undefined> {
    return (await readSession(entry)) ?? (await this.texts.read(entry.sessionId))?.session
  }

  /** A full disk has no room for a recording's state either. It is saved or offered all the same. */
  private async update(
    sessionId: string,
    change: (session: RecordingRecoverySession) => Partial<RecordingRecoverySession>,
  ): Promise<void> {
    await this.changes
      .run(sessionId, async () => {
        const session = await this.find(sessionId)
        if (session) await this.store({ ...session, updatedAt: new Date().toISOString(), ...change(session) })
      })
      .catch((error) => {
        const extra = { sessionId, error: tryGetErrorMessage(error) }
        OBS_LOGGER.warn({ event: 'recording-recovery.state', message: 'The state of a recording was not noted', extra })
      })
  }

  private async store(session: RecordingRecoverySession): Promise<void> {
    await writeFileAtomic(session.sessionFilePath, JSON.stringify(session, null, 2))
    await this.index.upsertSession(session)
  }

  private async discard(session: RecordingRecoverySession): Promise<void> {
    await removeFile(session.tempFilePath)
    await this.forget(session)
  }

  private async forget({ sessionId, tempDirPath, sessionFilePath }: RecordingRecoverySession): Promise<void> {
    // The index last: nothing else finds the words.
    await this.texts.forget(sessionId)
    await this.index.removeSession(sessionId)
    // Only a folder that was made for this recording, whatever a damaged record may say.
    const isNamedSo = tempDirPath && basename(tempDirPath) === sessionId && isInside(tempDirPath, sessionFilePath)
    await (isNamedSo ? removeTree(tempDirPath) : removeFile(sessionFilePath))
  }
}

export const recordingRecoveryService = new RecordingRecoveryService()
