/*
 * Puts the buffers of a live session into one write stream and reports when the file is complete
 * or broken. Chunks go straight through until `end`, `error` or a stream failure sets `finished`;
 * later ones are dropped. `waitForFinish` ends the stream itself, so a caller need not call `end`
 * first.
 */
import { createWriteStream, type WriteStream } from 'node:fs'
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import { withTimeout } from '@shared/utils/with-timeout'
import type { AudioTeeConsumer } from './audio-tee-router'

const FINISH_MS = 5000

function log(level: 'info' | 'warn' | 'error', name: string, message: string, context: Record<string, unknown>): void {
  OBS_LOGGER[level]({ event: `audio-consumer.${name}`, message, context })
}

/** Writes the samples of a live session to a file, as they are. */
export class RecordingConsumer implements AudioTeeConsumer {
  readonly id = 'recording'
  /**
   * Counts bytes handed to the stream, which may run ahead of what is on disk.
   */
  totalBytesWritten = 0
  finished = false
  /** What the file could not take. What came before is in it. */
  failure?: Error
  private readonly stream: WriteStream
  private readonly closed: Promise<void>

  constructor(
    readonly filePath: string,
    private readonly onFailure: (error: Error) => void = () => {},
  ) {
    this.stream = createWriteStream(filePath)
    this.stream.on('error', (error) => this.fail(error))
    // Made in the constructor, so that a close that comes before `waitForFinish` is called is not
    // missed. A stream that fails closes too, which ends the wait then as well.
    this.closed = new Promise((resolve) => this.stream.once('close', resolve))
  }

  write(chunk: Buffer): void {
    if (this.finished) return
    this.stream.write(chunk)
    this.totalBytesWritten += chunk.length
  }

  end(): void {
    if (this.finished) return
    this.close('recording-end', 'Recording consumer ended')
  }

  /** The capture failed, not the file: all that it delivered is still written. */
  error(error: Error): void {
    if (this.finished) return
    this.close('recording-error', 'Recording consumer aborted with an error', tryGetErrorMessage(error))
  }

  /** Resolves when the file is complete, or has failed. */
  async waitForFinish(timeoutMs = FINISH_MS): Promise<void> {
    this.end()
    const { timedOut } = await withTimeout(this.closed, timeoutMs)
    if (!timedOut) return
    const context = { tempPath: this.filePath, timeoutMs }
    log('warn', 'recording-finish-timeout', 'Timed out while waiting for the recording file to finish', context)
  }

  private close(name: string, message: string, error?: string): void {
    // Set before the stream ends, because a write after its end would raise a stream error and
    // count as a failure.
    this.finished = true
    this.stream.end()
    log('info', name, message, { tempPath: this.filePath, bytesWritten: this.totalBytesWritten, error })
  }

  private fail(error: Error): void {
    // `onFailure` hears of the first failure and of no later one.
    if (this.failure) return
    this.failure = error
    this.finished = true
    const context = { tempPath: this.filePath, error: error.message }
    log('error', 'recording-stream-error', 'Recording file stream failed', context)
    this.onFailure(error)
  }
}
