import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import type { DictationEngine } from '@main/dictation/engine/dictation-engine'
import { EngineLifecycleManager } from '@main/dictation/engine/engine-lifecycle-manager'
import type { Sender } from '@platform'
import type { DictationSound } from '@shared/dictation/system'
import type { RealtimeData } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { SoundFeed } from './sound-feed'

interface HearingListener {
  text(text: string): void
  /** It can't go on, and nobody is waiting for a start or an end of it that would fail. */
  failed(error: Error): void
  /** The page has gone, and the microphone with it. */
  pageGone(): void
  /** The microphone has gone. It fails for that as soon as what was said before is text. */
  soundLost(failing: Promise<void>): void
}

/** What one dictation hears: its sound, the engine that it borrows, and the text so far. */
export class Hearing {
  /** It has the microphone, and gets the text. */
  page?: Sender
  private stopWatchingPage?: () => void

  readonly sound = new SoundFeed((error) => {
    if (this.engine && !this.hasEnded) this.listener.soundLost(this.failAfterText(new Error(error)))
    else this.fail(new Error(error))
  })
  private engine?: DictationEngine
  private hasEnded = false
  /** Also a loan that is still under way has to be given back. */
  private isBorrower = false
  /** Since it has ended: settles when the engine is free. */
  private resting?: Promise<void>
  private failure?: Error
  /** Whoever waits for the engine must not wait for a dead one. */
  private rejectWait?: (error: Error) => void
  private log = ''
  /** What each pause has brought. */
  private readonly finished: string[] = []
  private readonly committed: string[] = []
  private latest: RealtimeData = { text: '', isNew: false }

  constructor(private readonly listener: HearingListener) {}

  /** Resolves when the engine and the microphone are both there. */
  async borrowEngine(): Promise<void> {
    this.isBorrower = true
    const loan = () =>
      EngineLifecycleManager.shared.lendEngine({
        text: (data) => this.hear(data),
        log: (text) => {
          this.log += text
        },
        failed: (error) => this.fail(error),
      })
    const [engine] = await this.waitFor(() => Promise.all([loan(), this.sound.hasBegun]))
    if (this.hasEnded) return
    this.engine = engine
    this.sound.connect((pcm) => engine.write(pcm))
    syncDispatchAction.dispatch(Channel.DictationRunning)
  }

  takeSound(sound: DictationSound, page: Sender): void {
    this.sound.take(sound)
    if (this.page || this.hasEnded) return
    this.page = page
    this.stopWatchingPage = page.onGone(() => this.listener.pageGone())
  }

  async pause(isWhole: boolean): Promise<void> {
    const text = await this.waitFor(async () => this.engine?.pause(isWhole))
    if (text) this.finished.push(text)
    syncDispatchAction.dispatch(Channel.DictationRunPause, text ? { text, isNew: true } : null)
  }

  async resume(): Promise<void> {
    await this.waitFor(async () => this.engine?.resume())
    syncDispatchAction.dispatch(Channel.DictationRunning)
  }

  /** What is said from now on isn't meant for it. */
  stopHearing(): Promise<void> {
    return this.sound.finish(this.page)
  }

  /** Answers all that was said, once the last sound is text. */
  async finish(isWhole: boolean): Promise<string> {
    await this.waitFor(() => this.stopHearing())
    await this.pause(isWhole)
    return this.finished.join('\n')
  }

  /** What is known of the text when the engine can no longer be asked. */
  getHeardText(): string {
    const { text, isNew } = this.latest
    return [...this.committed, ...(isNew ? [] : [text])].join('\n')
  }

  /** Also ends the wait for an engine that doesn't answer. Resolves when the engine is given back. */
  end(): Promise<void> {
    this.resting ??= this.hasEnded ? Promise.resolve() : this.giveBack()
    return this.resting
  }

  private async giveBack(): Promise<void> {
    this.hasEnded = true
    this.rejectWait?.(new Error('The dictation has ended'))
    this.stopWatchingPage?.()
    this.sound.close()
    if (this.engine) syncDispatchAction.dispatch(Channel.DictationRunClose, this.report())
    // At once, since the next dictation may need it by then.
    if (this.isBorrower) await EngineLifecycleManager.shared.handleEvent('dictation_deactivated')
  }

  private async waitFor<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this.failure) throw this.failure
    const failing = new Promise<never>((_resolve, reject) => {
      this.rejectWait = reject
    })
    try {
      return await Promise.race([work(), failing])
    } finally {
      this.rejectWait = undefined
    }
  }

  private hear(data: RealtimeData): void {
    if (this.hasEnded) return
    this.latest = data
    if (data.isNew) this.committed.push(data.text)
    syncDispatchAction.dispatch(Channel.DictationRunData, data)
    if (data.text) this.listener.text(data.text)
  }

  private async failAfterText(error: Error): Promise<void> {
    await this.finish(false).catch(() => {})
    this.fail(error)
  }

  private fail(error: Error): void {
    if (this.hasEnded || this.failure) return
    this.failure = error
    syncDispatchAction.dispatch(Channel.DictationRunError, { ...this.report(), error: tryGetErrorMessage(error) })
    if (this.rejectWait) this.rejectWait(error)
    // Until it has its engine, the start is still to fail.
    else if (this.engine) this.listener.failed(error)
  }

  private report() {
    return { log: this.log, latestRealtimeData: this.latest }
  }
}
