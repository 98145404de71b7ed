import { once } from 'node:events'
import { createWriteStream, type WriteStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { finished } from 'node:stream/promises'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { removeFile } from '@main/core/remove'
import type { RecordingRecoverySession, SaveInfo } from '@shared/types/recording'
import { makeFinalFile, recordingRecoveryService } from '../recovery/recording-recovery.service'
import { writeUnderFreeName } from './free-name'
import { recordingStorageGuardService } from './storage-guard'

type StreamState = 'idle' | 'opening' | 'open' | 'finishing' | 'closed' | 'failed'

export interface RecorderOptions {
  /** Called once, when the file can take no more. */
  onFatalWriteError?: (error: Error, session?: RecordingRecoverySession) => void
}

/** Writes one recording whose media a window makes: first as it comes, and at the end as the final file. */
export class Recorder {
  saveTempFilePath?: string
  saveFilePath?: string
  recoverySession?: RecordingRecoverySession
  streamState: StreamState = 'idle'
  lastWriteError?: Error
  private saveInfo?: SaveInfo
  private stream?: WriteStream
  private pendingSave?: Promise<string | undefined>

  constructor(private readonly options: RecorderOptions = {}) {}

  /** Resolves when the file is open. Throws a translation key when its folders cannot take the recording. */
  async start(saveInfo: SaveInfo): Promise<void> {
    if (this.saveInfo) throw new Error('A recorder makes one recording')
    this.saveInfo = saveInfo
    if (!saveInfo.isSave) return
    await recordingStorageGuardService.assertUsable(saveInfo)
    try {
      this.streamState = 'opening'
      this.recoverySession = await createRecoverySession(saveInfo)
      this.stream = await this.open(saveInfo)
      this.streamState = 'open'
    } catch (error) {
      this.streamState = 'failed'
      this.stream = undefined
      await this.cancelRecovery()
      throw error
    }
  }

  /** Throws once the file has failed, which is how the window learns of it. */
  write(data: Uint8Array): void {
    if (!this.stream) return
    if (this.lastWriteError) throw this.lastWriteError
    if (this.streamState !== 'open') {
      OBS_LOGGER.debug({
        event: 'recorder.write.skipped',
        message: 'Write skipped: stream not open',
        context: { streamState: this.streamState, dataSize: data.length },
      })
      return
    }
    this.stream.write(data)
  }

  /** Answers the final path, or nothing when there was nothing to save. All callers share one save. */
  saveRecordFile(): Promise<string | undefined> {
    const { streamState } = this
    this.pendingSave ??= observeOperation({
      event: 'recorder.save',
      context: { hasWriteStream: Boolean(this.stream), hasSaveInfo: Boolean(this.saveInfo), streamState },
      handler: (collector) => this.save(collector),
    }).finally(() => {
      this.pendingSave = undefined
    })
    return this.pendingSave
  }

  cancel(): Promise<void> {
    return observeOperation({
      event: 'recorder.cancel',
      handler: async (collector) => {
        if (!this.saveInfo) return collector.end({ status: 'fail', message: 'Save info is missing' })
        // What is still being written would fail in a stream that is destroyed.
        await this.closeStream()
        const session = this.recoverySession
        try {
          if (this.saveTempFilePath) await removeFile(this.saveTempFilePath)
          await this.cancelRecovery()
        } catch (error) {
          // It is still there, and can be deleted with others that were left behind.
          if (session) await recordingRecoveryService.markFailed(session.sessionId, error)
          throw error
        }
        this.streamState = 'closed'
        this.lastWriteError = undefined
        collector.end({ status: 'success', message: 'Recording canceled' })
      },
    })
  }

  /** Ends a recording whose window has gone. It is offered at the next start, or saved where nothing would offer it. */
  async leave(reason: string): Promise<void> {
    const session = this.recoverySession
    if (!session) return void (await this.saveRecordFile())
    if (this.pendingSave) return void (await this.pendingSave.catch(() => {}))
    await this.closeStream()
    // What failed on the way has told the session already.
    if (!this.lastWriteError) await recordingRecoveryService.leaveSession(session.sessionId, reason)
  }

  private async open({ saveLocation, tempFileName }: SaveInfo): Promise<WriteStream> {
    let stream: WriteStream | undefined
    const create = async (path: string) => {
      this.saveTempFilePath = path
      stream = createWriteStream(path, { flags: 'wx' })
      await once(stream, 'open')
    }
    if (this.recoverySession) await create(this.recoverySession.tempFilePath)
    else await writeUnderFreeName(join(saveLocation, tempFileName), create)
    const opened = stream as unknown as WriteStream
    opened.on('error', (error) => this.fail(error))
    return opened
  }

  private fail(error: Error): void {
    if (this.lastWriteError) return
    this.lastWriteError = error
    this.streamState = 'failed'
    const session = this.recoverySession
    if (session) void recordingRecoveryService.markFailed(session.sessionId, error)
    this.options.onFatalWriteError?.(error, session)
  }

  /** Later chunks are ignored. Settles when the last one is in the file, or when that has failed. */
  private async closeStream(): Promise<void> {
    const { stream } = this
    this.stream = undefined
    if (!stream || this.lastWriteError) return
    this.streamState = 'finishing'
    stream.end()
    await finished(stream).catch((error) => this.fail(error))
  }

  private async save(collector: OperationCollector): Promise<string | undefined> {
    const { saveInfo, saveTempFilePath } = this
    if (!saveInfo) return void collector.end({ status: 'fail', message: 'Save info is missing' })
    if (!saveInfo.isSave) return void collector.end({ status: 'cancel', message: 'Save skipped' })
    if (!saveTempFilePath || !(await pathExists(saveTempFilePath))) {
      return void collector.end({ status: 'fail', message: 'Temp file not found' })
    }
    await this.closeStream()
    if (!this.lastWriteError && (await stat(saveTempFilePath)).size === 0) {
      await this.cancel()
      return void collector.end({ status: 'cancel', message: 'Nothing was recorded' })
    }
    try {
      this.saveFilePath = await this.makeFile(saveInfo, saveTempFilePath)
      this.recoverySession = undefined
      this.streamState = 'closed'
    } catch (error) {
      this.streamState = 'failed'
      throw error
    }
    const savedFilePath = this.saveFilePath
    collector.end({ status: 'success', message: 'Recording saved', extra: { savedFilePath } })
    return savedFilePath
  }

  private async makeFile(saveInfo: SaveInfo, tempFilePath: string): Promise<string> {
    const { recoverySession: session, lastWriteError } = this
    if (lastWriteError) {
      if (session) await recordingRecoveryService.markFailed(session.sessionId, lastWriteError)
      throw lastWriteError
    }
    if (session) return recordingRecoveryService.saveSession(session)
    const savedPath = await makeFinalFile(saveInfo, tempFilePath, join(saveInfo.saveLocation, saveInfo.saveFileName))
    // One that stays lies beside the saved file, where the user finds it.
    await removeFile(tempFilePath).catch(() => {})
    return savedPath
  }

  private async cancelRecovery(): Promise<void> {
    const session = this.recoverySession
    this.recoverySession = undefined
    if (session) await recordingRecoveryService.cancelSession(session.sessionId)
  }
}

async function createRecoverySession(saveInfo: SaveInfo): Promise<RecordingRecoverySession | undefined> {
  const { recovery, saveFileName } = saveInfo
  return recovery && recordingRecoveryService.createSession({ ...saveInfo, ...recovery, finalFileName: saveFileName })
}
