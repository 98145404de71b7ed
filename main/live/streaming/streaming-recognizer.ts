/*
 * Feeds live sound to an ML engine bridge and turns its previews and commits into text events.
 * `write` also records the sound in `unwritten`, and each commit forgets the part it covers, so
 * what is left has no final text yet. If the bridge is no longer ready once `finish` has tried to
 * flush it, that rest goes through a second bridge, whose spans are shifted to fit the session.
 * `dispose` then stops the bridge or hands it to the warmup service.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { MlEngineStreamBridge } from '@main/engines/ml-engine/stream/stream-bridge'
import {
  buildRealtimeStreamBridgeOptions,
  type StreamModel,
  serializeStreamBridgeConfigKey,
} from '@main/engines/ml-engine/stream/stream-options'
import { realtimeWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import type { SherpaRealtimeConfig } from '@shared/constants/live/strategies'
import type { SoundSpan } from '@shared/live/stream-group'
import type { Recognizer, RecognizerEvents } from '../recognizer'
import { RealtimeTextAggregator } from '../text-aggregator'
import { UnwrittenSound } from '../unwritten-sound'
import { toSentenceCase } from './sentence-case'
import { TextMergeDiagnostics } from './text-merge-diagnostics'

const SAMPLES_PER_MS = 16
/**
 * At 16 samples of two bytes per millisecond, this is 100 ms of sound.
 */
const CHUNK_BYTES = 3200
const FULL_PIPE_MS = 10

interface StreamingRequest extends StreamModel {
  realtimeConfig: SherpaRealtimeConfig
  voiceEnhance: boolean
}

/** The ML engine, listening. */
export class StreamingRecognizer implements Recognizer {
  private bridge?: MlEngineStreamBridge
  private overload?: 'warning' | 'dropping'
  private isDisposed = false
  private isFinishing = false
  private readonly unwritten = new UnwrittenSound()
  /** Where this engine's sound begins, in milliseconds: another one may have heard the beginning. */
  private begunMs = 0
  private readonly options
  private readonly aggregator = new RealtimeTextAggregator()
  private readonly diagnostics: TextMergeDiagnostics

  constructor(
    private readonly request: StreamingRequest,
    private readonly events: RecognizerEvents,
  ) {
    this.options = buildRealtimeStreamBridgeOptions(request)
    const { sherpaStrategyId, offlineBoundaryKeepMs } = request.realtimeConfig
    this.diagnostics = new TextMergeDiagnostics({ model: request.model, sherpaStrategyId, offlineBoundaryKeepMs })
  }

  async start(): Promise<void> {
    // An engine that enhances voices is loaded for its session alone.
    const warm = this.request.voiceEnhance ? undefined : await realtimeWarmupService.acquireBridge(this.loan)
    const bridge = warm ?? new MlEngineStreamBridge()
    // Listens before the bridge starts, so that stages and errors told while it loads get through.
    this.follow(bridge)
    if (!warm && !this.isDisposed) await bridge.start(this.options)
  }

  private follow(bridge: MlEngineStreamBridge): void {
    this.bridge = bridge
    bridge.on('preview', (text) => this.takePreview(text))
    bridge.on('commit', (text, span) => this.takeCommit(text, span))
    bridge.on('stage', (stage) => this.events.stage(stage))
    bridge.on('error', (message) => {
      // While finishing, a dead bridge is dealt with by `finish` itself and is not told as a
      // failure.
      if (!this.isFinishing) this.events.failed(new Error(message))
    })
    bridge.on('overload', (payload) => {
      const overload = payload.droppedAudio ? 'dropping' : 'warning'
      // Tells only a change of kind: "warning", "warning", "dropping" makes two events.
      if (overload === this.overload) return
      this.overload = overload
      this.events.overload(payload)
    })
  }

  write(pcm: Uint8Array): void {
    // Recorded whether or not there is a bridge to take it, so `hearAgain` can still use sound
    // that the engine never turned into text.
    this.unwritten.add(pcm)
    this.bridge?.handleChunkInt16(pcm)
  }

  async pause(): Promise<void> {
    // The flush comes first, because the words it brings out still belong to the utterance that
    // the aggregator is merging.
    await this.bridge?.flush()
    this.aggregator.resetUtterance()
  }

  /**
   * A pause leaves the bridge in place, so there is nothing to bring back.
   */
  async resume(): Promise<void> {}

  async finish(): Promise<void> {
    // Set before the flush, so that an error during it is not reported as a failure.
    this.isFinishing = true
    try {
      await this.bridge?.flush()
    } finally {
      // Reached also when the flush rejects, and that rejection still goes on to the caller
      // afterwards. Comparing with `false` leaves out the case of no bridge at all. If the second
      // hearing fails, that is only logged.
      if (this.bridge?.isReady() === false) {
        await this.hearAgain().catch((error: Error) => this.events.log(`${error.message}\n`))
      }
    }
  }

  /** An engine that dies takes the line in progress with it. Another one hears that once more. */
  private async hearAgain(): Promise<void> {
    const { position } = this.unwritten
    const sound = this.unwritten.take()
    if (sound.length === 0 || this.isDisposed) return
    // The position is in samples. At 32 000 the new engine begins at 2000 ms, and a span it tells
    // as 500 to 900 becomes 2500 to 2900.
    this.begunMs = position / SAMPLES_PER_MS
    this.aggregator.resetUtterance()
    // Keeps late events of the old bridge from mixing with those of the new one.
    this.bridge?.removeAllListeners()
    const bridge = new MlEngineStreamBridge()
    // This also makes it the current bridge, so `dispose` lets go of this one.
    this.follow(bridge)
    // It gets everything at once, and is to leave nothing out.
    const noLimit = { 'max-backlog-sec': 0, 'overload-warning-sec': 0 }
    await bridge.start({ ...this.options, extraArgs: { ...this.options.extraArgs, ...noLimit } })
    for (let start = 0; start < sound.length; start += CHUNK_BYTES) {
      // Holds back while the pipe is full. The wait also ends when the bridge is no longer ready,
      // since a dead one might never drain and `finish` would hang.
      while (bridge.backpressured && bridge.isReady()) await wait(FULL_PIPE_MS)
      bridge.handleChunkInt16(sound.subarray(start, start + CHUNK_BYTES))
    }
    // Brings out the text of the last chunks before `finish` settles.
    await bridge.flush()
  }

  async dispose(): Promise<void> {
    this.isDisposed = true
    const { bridge } = this
    // Cleared before anything is awaited, so a second call returns early and a later `write`
    // reaches no bridge.
    this.bridge = undefined
    if (!bridge) return
    this.diagnostics.log()
    // Comes before the bridge is handed on, so that another session's text can't arrive here.
    bridge.removeAllListeners()
    // Mirrors `start`: a bridge that enhances voices was not borrowed and is stopped. Any other
    // goes to the warmup service, even one that was started here.
    if (this.request.voiceEnhance) await bridge.stop()
    else await realtimeWarmupService.releaseBridge(bridge, this.loan)
  }

  private get loan() {
    const { model, modelLocation } = this.request
    return { model, modelLocation, configKey: serializeStreamBridgeConfigKey(this.options) }
  }

  private takePreview(text: string): void {
    const heard = toSentenceCase(text)
    const data = this.aggregator.pushPreview(heard)
    if (!data) return
    this.diagnostics.check('preview', heard, data.text, this.bridge?.getLastDecodeTrace())
    this.events.text(data)
  }

  private takeCommit(text: string, { startMs, endMs }: SoundSpan): void {
    const span = { startMs: this.begunMs + startMs, endMs: this.begunMs + endMs }
    // Turned back into samples: an end at 2900 ms forgets up to 46 400. It comes before the text
    // is looked at, so sound without words is forgotten too.
    this.unwritten.forget(span.endMs * SAMPLES_PER_MS)
    const heard = toSentenceCase(text)
    const data = heard && this.aggregator.pushFinal(heard)
    // Reset on both paths, so that the next utterance starts without this one's words.
    this.aggregator.resetUtterance()
    // The preview was a guess at words that nobody said.
    if (!data) return void this.events.text({ text: '', isNew: false })
    this.diagnostics.check('final', heard, data.text, this.bridge?.getLastDecodeTrace())
    this.events.text({ ...data, span })
  }
}
