import { setTimeout as sleep } from 'node:timers/promises'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { CliAction } from '@main/dictation/cli/cli.action'
import { clipboard } from '@platform'
import type { DictationHabits } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { notifyCopied } from './notify-copied'
import { RateController } from './rate-controller'

export interface StreamingInputResult {
  success: boolean
  inputtedText: string
  /** What could not be typed. */
  failedText?: string
  /** The text of the whole session is on the clipboard. */
  fallbackToClipboard: boolean
}

interface Callbacks {
  /** Gets a translation key, once for a session. */
  onError?: (error: string) => void
  onAbort?: () => void
}

/** Lengths are in characters, times in milliseconds. */
const DEFAULTS = {
  minBatchSize: 20,
  maxBufferSize: 100,
  flushIntervalMs: 150,
  finalFlushDelayMs: 50,
  typingMethod: 'direct' as DictationHabits['typingMethod'],
}

/** Types a text into the focused program while it is still being written. */
export class StreamingTextInputManager {
  private readonly config: typeof DEFAULTS
  private readonly rateController = new RateController()
  private callbacks: Callbacks = {}
  private buffer = ''
  private totalInputted = ''
  private pendingText = ''
  private isAborted = false
  private isFailed = false
  private flushTimer?: NodeJS.Timeout
  /** One batch after the other, or they would overtake each other. */
  private typing: Promise<void> = Promise.resolve()

  constructor(
    readonly sessionId: string,
    config: Partial<typeof DEFAULTS> = {},
  ) {
    this.config = { ...DEFAULTS, ...config }
  }

  setCallbacks(callbacks: Callbacks): void {
    this.callbacks = callbacks
  }

  /** False when nothing could be typed. */
  initialize(): Promise<boolean> {
    return observeOperation({
      event: 'streaming.input.initialize',
      context: { sessionId: this.sessionId },
      handler: async (collector) => {
        const isReady = (await CliAction.shared.getHttpClient()) !== undefined
        if (isReady) collector.end({ status: 'success', message: 'Initialized' })
        else collector.end({ status: 'fail', message: 'CLI client not available' })
        return isReady
      },
    })
  }

  /** Resolves when the text is kept, and typed if that made the batch full. */
  async addText(text: string): Promise<void> {
    if (this.isAborted || !text) return
    this.rateController.recordAiOutput()
    if (this.isFailed) {
      this.pendingText += text
      return
    }
    this.buffer += text
    const { length } = this.buffer
    if (length >= this.config.maxBufferSize) await this.flush()
    else if (length >= this.config.minBatchSize) this.scheduleFlush()
  }

  async end(): Promise<StreamingInputResult> {
    this.cancelTimer()
    if (!this.isAborted && !this.isFailed && this.buffer) await sleep(this.config.finalFlushDelayMs)
    await this.flush()
    const { isAborted, isFailed, totalInputted: inputtedText, pendingText: failedText } = this
    if (!isFailed) return { success: !isAborted, inputtedText, fallbackToClipboard: false }
    // More may have come since the failure.
    return { success: false, inputtedText, failedText, fallbackToClipboard: await this.copyAll() }
  }

  /** What waits is dropped. A batch that is being typed is typed to its end. */
  abort(): void {
    if (this.isAborted) return
    const context = {
      sessionId: this.sessionId,
      inputtedLength: this.totalInputted.length,
      bufferLength: this.buffer.length,
    }
    OBS_LOGGER.info({ event: 'streaming.input.abort', message: 'Input aborted', context })
    this.isAborted = true
    this.cancelTimer()
    this.callbacks.onAbort?.()
  }

  getStatus() {
    const { isAborted, isFailed, buffer, totalInputted, pendingText } = this
    return {
      isAborted,
      isFailed,
      bufferLength: buffer.length,
      totalInputtedLength: totalInputted.length,
      pendingTextLength: pendingText.length,
    }
  }

  private scheduleFlush(): void {
    const delay = Math.max(this.config.flushIntervalMs, this.rateController.getSuggestedDelay(this.buffer.length))
    this.flushTimer ??= setTimeout(() => {
      this.flushTimer = undefined
      void this.flush()
    }, delay)
  }

  private cancelTimer(): void {
    clearTimeout(this.flushTimer)
    this.flushTimer = undefined
  }

  private flush(): Promise<void> {
    this.typing = this.typing.then(() => this.typeBuffer())
    return this.typing
  }

  private async typeBuffer(): Promise<void> {
    if (this.isAborted || this.isFailed || !this.buffer) return
    const text = this.buffer
    this.buffer = ''
    try {
      await CliAction.shared.inputText(text, this.config.typingMethod === 'direct')
      this.totalInputted += text
      const context = {
        sessionId: this.sessionId,
        chunkLength: text.length,
        totalLength: this.totalInputted.length,
      }
      OBS_LOGGER.debug({ event: 'streaming.input.flush', message: 'Chunk sent', context })
    } catch (error) {
      // Whoever stopped it wants none of it, and keeps the clipboard.
      if (!this.isAborted) await this.fail(text, error)
    }
  }

  private fail(text: string, error: unknown): Promise<void> {
    return observeOperation({
      event: 'streaming.input.failure',
      context: { sessionId: this.sessionId, failedTextLength: text.length, bufferLength: this.buffer.length },
      handler: async (collector) => {
        this.isFailed = true
        this.pendingText = text + this.buffer
        this.buffer = ''
        this.cancelTimer()
        const isCopied = await this.copyAll()
        if (isCopied) await notifyCopied()
        this.callbacks.onError?.(isCopied ? I18nKey.backend.errors.textNotTyped : I18nKey.error.pleaseTryAgain)
        collector.end({ status: 'fail', message: 'CLI input failed', extra: { error: tryGetErrorMessage(error) } })
      },
    })
  }

  /** Everything, also what was typed, so that it can be pasted as a whole. */
  private async copyAll(): Promise<boolean> {
    try {
      await clipboard.writeText(this.totalInputted + this.pendingText)
      return true
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'streaming.input.copy', message: 'The text could not be copied', extra })
      return false
    }
  }
}
