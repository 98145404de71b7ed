/*
 * Runs one ML engine bridge as a `SpeechEngine`: sound goes in through `hear`, and the bridge's
 * events come out as text, heard places, stages and overloads. `start` borrows a loaded bridge
 * from the warmup service or starts one of its own, and `end` lets it go again. Previews and
 * commits are put in sentence case and pass through the aggregator, which is reset after each
 * commit and each completed flush. `isOver` lets `start` notice an `end` that came while it was
 * waiting.
 */
import { MlEngineStreamBridge } from '@main/engines/ml-engine/stream/stream-bridge'
import {
  isReusable,
  type StreamRequest,
  serializeStreamBridgeConfigKey,
} from '@main/engines/ml-engine/stream/stream-options'
import type { WarmupServiceBase } from '@main/engines/ml-engine/stream/warmup-service'
import type { SoundSpan } from '@shared/live/stream-group'
import type { SpeechEngine, SpeechEngineEvents } from '../speech-engine'
import { RealtimeTextAggregator } from '../text-aggregator'
import { toSentenceCase } from './sentence-case'
import { TextMergeDiagnostics } from './text-merge-diagnostics'

/** The recognizer watches it, with a patience of its own. */
const UNLIMITED_MS = 2 ** 31 - 1
/** Much sound at once does not mean that the computer is too slow. */
const NO_WARNING = { 'overload-warning-sec': 0 }

/** The ML engine, listening. `warmup` may lend it a process that is loaded already. */
export class StreamingEngine implements SpeechEngine {
  readonly ended: Promise<Error>
  /**
   * The constructor replaces this at once, as a promise runs its executor synchronously. Only the
   * first call counts, so the earliest reason is the one that `ended` keeps.
   */
  private tellEnd: (error: Error) => void = () => {}
  private bridge?: MlEngineStreamBridge
  private isOver = false
  private readonly options
  private readonly isReusable: boolean
  private readonly aggregator = new RealtimeTextAggregator()
  private readonly diagnostics: TextMergeDiagnostics

  constructor(
    private readonly request: StreamRequest,
    private readonly warmup: WarmupServiceBase,
    private readonly events: SpeechEngineEvents,
    isLate: boolean,
  ) {
    this.ended = new Promise((resolve) => {
      this.tellEnd = resolve
    })
    const options = warmup.buildBridgeOptions(request)
    this.options = isLate ? { ...options, extraArgs: { ...options.extraArgs, ...NO_WARNING } } : options
    // A late engine runs with changed options, so it is neither borrowed from the warmup service
    // nor given back to it.
    this.isReusable = !isLate && isReusable(options)
    const { sherpaStrategyId, offlineBoundaryKeepMs } = request.realtimeConfig ?? {}
    this.diagnostics = new TextMergeDiagnostics({ model: request.model, sherpaStrategyId, offlineBoundaryKeepMs })
  }

  get pid(): number | undefined {
    return this.bridge?.getPid()
  }

  async start(): Promise<void> {
    const warm = this.isReusable ? await this.warmup.acquireBridge(this.loan) : undefined
    this.bridge = warm ?? new MlEngineStreamBridge()
    // Listens before the bridge starts, so that stages and errors told during the start are not
    // missed.
    this.follow(this.bridge)
    // An `end` that came while the bridge was being acquired found nothing to let go. It is
    // repeated now that the bridge is here.
    if (this.isOver) await this.end()
    else if (!warm) await this.bridge.start(this.options)
    // Also reached when `end` came during the bridge's own start. The caller gets a rejection and
    // can't take an ended engine for a running one.
    if (this.isOver) throw new Error('bridge stopped')
  }

  async hear(pcm: Uint8Array): Promise<boolean> {
    // Without a bridge, before `start` has one or after `end`, the answer is false.
    return (await this.bridge?.handleChunkInt16(pcm)) ?? false
  }

  async complete(): Promise<void> {
    // One that has just died would answer that nothing is left to flush.
    if (!this.bridge?.isReady()) throw await this.ended
    await this.bridge.flush({ timeoutMs: UNLIMITED_MS })
    this.aggregator.resetUtterance()
  }

  async end(isBroken = false): Promise<void> {
    this.isOver = true
    const { bridge } = this
    // Cleared before anything is awaited, so a second `end` returns at once and `hear` answers
    // false from here on.
    this.bridge = undefined
    if (!bridge) return
    this.diagnostics.log()
    // Comes before the bridge is stopped or given back, so that this engine tells nothing more,
    // even while another user has the bridge.
    bridge.removeAllListeners()
    if (isBroken || !this.isReusable) await bridge.stop()
    // A broken bridge that was reusable has been stopped above, and is still handed back under the
    // same loan.
    if (this.isReusable) await this.warmup.releaseBridge(bridge, this.loan)
    this.tellEnd(new Error('bridge stopped'))
  }

  private get loan() {
    const { model, modelLocation } = this.request
    return { model, modelLocation, configKey: serializeStreamBridgeConfigKey(this.options) }
  }

  private follow(bridge: MlEngineStreamBridge): void {
    bridge.on('preview', (text) => this.takePreview(text))
    bridge.on('commit', (text, span) => this.takeCommit(text, span))
    bridge.on('stage', (stage) => this.events.stage(stage))
    bridge.on('error', (message) => this.tellEnd(new Error(message)))
    bridge.on('overload', (payload) => this.events.overload(payload))
  }

  private takePreview(text: string): void {
    const heard = toSentenceCase(text)
    const data = this.aggregator.pushPreview(heard)
    if (!data) return
    this.diagnostics.check('preview', heard, data.text, this.bridge?.getLastDecodeTrace())
    this.events.text(data)
  }

  private takeCommit(text: string, span: SoundSpan): void {
    // Told even when the commit turns out to hold no words, as the sound up to here is dealt with
    // either way.
    this.events.heard(span.endMs)
    const heard = toSentenceCase(text)
    const data = heard && this.aggregator.pushFinal(heard)
    // Reset with or without text, so that the next utterance isn't merged with this one's words.
    this.aggregator.resetUtterance()
    // The preview was a guess at words that nobody said.
    if (!data) return void this.events.text({ text: '', isNew: false })
    this.diagnostics.check('final', heard, data.text, this.bridge?.getLastDecodeTrace())
    this.events.text({ ...data, span })
  }
}
