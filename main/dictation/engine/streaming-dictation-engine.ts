/*
 * Streams sound to an ML engine process and gathers the text that it commits. `start` borrows a
 * process that was loaded ahead or starts one, `write` queues sound that a single loop sends on,
 * and `pause` waits for that loop, flushes the bridge and answers the text. `resume` must follow
 * before more sound is taken. Disposal can come at any point, also while `start` still waits, so
 * the steps after a wait look at `isDisposed`.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { configStore } from '@main/core/config-store'
import { MlEngineStreamBridge } from '@main/engines/ml-engine/stream/stream-bridge'
import {
  buildDictationStreamBridgeOptions,
  serializeStreamBridgeConfigKey,
  supportsStreamBridge,
} from '@main/engines/ml-engine/stream/stream-options'
import { dictationWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { toSentenceCase } from '@main/live/streaming/sentence-case'
import { joinTexts } from '@shared/utils/join-texts'
import type { DictationEngine, DictationEngineConfig, DictationEngineEvents } from './dictation-engine'
import { languageOf, realtimeOf, recordOf } from './engine-settings'
import { Patience } from './patience'

const FULL_PIPE_MS = 10
/** The longest that a timer can wait. */
const UNLIMITED_MS = 2 ** 31 - 1

function requestOf({ modelLocation: model, engineParams }: DictationEngineConfig) {
  const params = recordOf(engineParams)
  const voiceEnhance = recordOf(params.advances).voiceEnhance === true
  const modelLocation = configStore.getModelSaveLocation()
  return { model, modelLocation, language: languageOf(params), realtimeConfig: realtimeOf(params), voiceEnhance }
}

/** Whether a process that was loaded ahead listens as these settings ask. */
export function canLoadAhead(config: DictationEngineConfig): boolean {
  // What remains in `model` is the model's name and its folder, which is all that the second key
  // below is built from.
  const { realtimeConfig, voiceEnhance, language, ...model } = requestOf(config)
  if (voiceEnhance || !supportsStreamBridge(model.model)) return false
  const keyOf = (request: Parameters<typeof buildDictationStreamBridgeOptions>[0]) =>
    serializeStreamBridgeConfigKey(buildDictationStreamBridgeOptions(request))
  // Equal keys mean that the language and the realtime settings change nothing compared with the
  // defaults.
  return keyOf({ ...model, language, realtimeConfig }) === keyOf(model)
}

/** The ML engine. Where it was loaded ahead, the dictation borrows that process. */
export class StreamingDictationEngine implements DictationEngine {
  private bridge?: MlEngineStreamBridge
  /**
   * Kept from `start` on, because the process must be given back under the same key that it was
   * borrowed with.
   */
  private loan?: { model: string; modelLocation: string; configKey: string }
  private readonly request
  private readonly patience
  private readonly waiting: Uint8Array[] = []
  /**
   * Settles when the queue is empty; `pause` waits for it.
   */
  private sending = Promise.resolve()
  private isSending = false
  private pausing?: Promise<string>
  private isDisposed = false
  private heardText = ''
  /**
   * Keeps a repeated preview from being told twice. A commit clears it, so the next line may begin
   * with the same words.
   */
  private lastPreview = ''

  constructor(
    config: DictationEngineConfig,
    private readonly events: DictationEngineEvents,
  ) {
    this.request = requestOf(config)
    this.patience = new Patience(this.request.realtimeConfig.finalIdleTotalTimeoutMs)
  }

  async start(): Promise<void> {
    const options = buildDictationStreamBridgeOptions(this.request)
    const { model, modelLocation, voiceEnhance } = this.request
    this.loan = { model, modelLocation, configKey: serializeStreamBridgeConfigKey(options) }
    // An engine that enhances voices is loaded for its owner alone.
    const warm = voiceEnhance ? undefined : await dictationWarmupService.acquireBridge(this.loan)
    const bridge = warm ?? new MlEngineStreamBridge()
    this.bridge = bridge
    bridge.on('preview', (text) => this.takePreview(toSentenceCase(text.trim())))
    bridge.on('commit', (text) => this.takeCommit(toSentenceCase(text.trim())))
    bridge.on('decodeTrace', () => this.patience.renew())
    // `dispose` may have run while the process was being acquired. It found no bridge then, so
    // this one is given back here.
    if (this.isDisposed) await this.giveBack()
    else if (!warm) await bridge.start(options)
    if (this.isDisposed) throw new Error('bridge stopped')
    bridge.on('error', (message) => this.events.failed(new Error(message)))
  }

  write(pcm: Uint8Array): void {
    if (this.pausing) return
    this.waiting.push(pcm)
    // Only one loop runs at a time, which keeps the sound in order. A running loop also picks up
    // what was just queued.
    if (!this.isSending) this.sending = this.sendWaiting()
  }

  async pause(): Promise<string> {
    // The first pause answers the text, so a second one waits for it and answers nothing.
    if (this.pausing) return this.pausing.then(() => '')
    this.pausing = this.completeText()
    return this.pausing
  }

  async resume(): Promise<void> {
    if (!this.pausing) return
    // `pausing` stays set until the reset is done, so no new sound gets in before it and is lost.
    await this.bridge?.reset()
    this.heardText = ''
    this.pausing = undefined
  }

  async dispose(): Promise<void> {
    // Set before the wait, so that a `start` under way sees it and rejects.
    this.isDisposed = true
    await this.giveBack()
  }

  private async giveBack(): Promise<void> {
    const { bridge } = this
    this.bridge = undefined
    bridge?.removeAllListeners()
    // A process with voice enhancement belongs to this engine and is stopped. Others go back to
    // the service that lent them.
    if (this.request.voiceEnhance || !this.loan) await bridge?.stop()
    else await dictationWarmupService.releaseBridge(bridge, this.loan)
  }

  private async completeText(): Promise<string> {
    try {
      // All queued sound has to be sent before the flush, or its end would be missing from the
      // text.
      await this.patience.wait(this.sending)
      // The flush gets no limit of its own. `patience` ends the wait instead, and each decode
      // trace renews it, so slow work may go on.
      await this.patience.wait(Promise.resolve(this.bridge?.flush({ timeoutMs: UNLIMITED_MS })))
    } catch (error) {
      if (!this.isDisposed) this.events.failed(error as Error)
      throw error
    }
    // Read only after the flush, as the last commits arrive during it.
    const text = this.heardText
    this.heardText = ''
    return text
  }

  /** The bridge drops what its pipe can't take at once. */
  private async sendWaiting(): Promise<void> {
    this.isSending = true
    for (let pcm = this.waiting.shift(); pcm; pcm = this.waiting.shift()) {
      // Once the bridge is gone or no longer ready, the loop stops waiting for room, as a pipe
      // without a reader might never drain.
      while (this.bridge?.backpressured && this.bridge.isReady()) await sleep(FULL_PIPE_MS)
      this.bridge?.handleChunkInt16(pcm)
    }
    this.isSending = false
  }

  private takePreview(text: string): void {
    if (!text || text === this.lastPreview) return
    this.lastPreview = text
    this.events.text({ text, isNew: false })
  }

  private takeCommit(text: string): void {
    if (!text) return
    this.lastPreview = ''
    this.heardText = joinTexts(this.heardText, text)
    this.events.text({ text, isNew: true })
  }
}
