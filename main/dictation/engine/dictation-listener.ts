/*
 * Lets one recognizer serve many dictations. Sound passes straight through, finished text gathers
 * in `heard`, and a pause takes it out once the recognizer is done. From then until `resume`,
 * `pausing` is set, and new sound is ignored. A revision may replace the gathered text, but never
 * holds it back for longer than its limit.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { Recognizer } from '@main/live/recognizer'
import type { RealtimeData } from '@shared/live/stream-group'
import { withTimeout } from '@shared/utils/with-timeout'
import { createEngine } from './create-engine'
import type { DictationEngine, DictationEngineConfig, DictationEngineEvents } from './dictation-engine'
import { realtimeOf, recordOf } from './engine-settings'
import { joinSpoken } from './join-spoken'

/**
 * 16 samples of 2 bytes each: 64,000 bytes are 2000 ms of sound.
 */
const BYTES_PER_MS = 32

/** Gathers what a recognizer hears between two pauses. */
export class DictationListener implements DictationEngine {
  private readonly recognizer: Recognizer
  private readonly patienceMs: number
  /** Since the last pause. */
  private heard = { text: '', bytes: 0 }
  /**
   * Kept after it settles, until `resume`: it also marks that the engine is paused.
   */
  private pausing?: Promise<string>
  /** It may still be under way when nobody waits for it any more. */
  private revising: Promise<unknown> = Promise.resolve()

  constructor(
    config: DictationEngineConfig,
    private readonly events: DictationEngineEvents,
  ) {
    this.patienceMs = realtimeOf(recordOf(config.engineParams)).finalIdleTotalTimeoutMs
    this.recognizer = new Recognizer(
      (...given) => createEngine(config, ...given),
      {
        text: (data) => this.take(data),
        log: (text) => events.log(text),
        failed: (error) => events.failed(error),
        stage() {},
        overload() {},
      },
      { patienceMs: this.patienceMs },
    )
  }

  start(): Promise<void> {
    return this.recognizer.start()
  }

  write(pcm: Uint8Array): void {
    if (this.pausing) return
    this.heard.bytes += pcm.length
    this.recognizer.write(pcm)
  }

  async pause(isRevised = false): Promise<string> {
    // The first caller gets the text. A later one only waits until the engine is idle, so the same
    // words are not answered twice.
    if (this.pausing) {
      await this.pausing
      await this.revising
      return ''
    }
    this.pausing = this.complete(isRevised)
    return this.pausing
  }

  async resume(): Promise<void> {
    if (!this.pausing) return
    this.pausing = undefined
    this.recognizer.resume()
  }

  dispose(): Promise<void> {
    return this.recognizer.dispose()
  }

  private async complete(isRevised: boolean): Promise<string> {
    // The last lines still arrive through `take` while this waits, so `heard` must be read
    // afterwards.
    await this.recognizer.pause()
    const { text, bytes } = this.heard
    this.heard = { text: '', bytes: 0 }
    // An empty text is not decoded anew, and an empty or failed revision falls back to the text at
    // hand.
    return (isRevised && text && (await this.revise(bytes / BYTES_PER_MS))) || text
  }

  /** Nothing when that takes too long: there is a text already. */
  private async revise(spokenMs: number): Promise<string> {
    // A minute of sound adds 60,000 ms to the patience, as decoding takes longer the more was
    // said.
    const limitMs = this.patienceMs + spokenMs
    const revising = this.recognizer.revise()
    this.revising = revising
    const outcome = await withTimeout(revising, limitMs).catch(() => undefined)
    if (outcome?.result === undefined) {
      const message = 'The dictation could not be decoded anew'
      OBS_LOGGER.warn({ event: 'dictation.engine.revise', message, context: { limitMs } })
    }
    return outcome?.result ?? ''
  }

  private take(data: RealtimeData): void {
    // Previews are told but not gathered, or their words would be in the text twice.
    if (data.isNew) this.heard.text = joinSpoken(this.heard.text, data.text)
    this.events.text(data)
  }
}
