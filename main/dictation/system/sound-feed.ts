import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import type { Sender } from '@platform'
import type { DictationSound } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'

const FIRST_SOUND_MS = 10_000
/** How long the microphone may be silent before it has said which sound is its last. */
const LAST_SOUND_MS = 3000
/** A page that hears, and is busy, keeps as much sound. */
const BUSY_PAGE_MS = 10_000

let lastId = 0

/** The sound of one dictation, on its way from the main window's microphone to the engine. */
export class SoundFeed {
  readonly id = ++lastId
  /** What was said before the engine could listen. */
  private waiting: Uint8Array[] = []
  private write?: (pcm: Uint8Array) => void
  private isOn = false
  private onLast?: () => void
  private onFirst = () => {}
  /** Resolves when the microphone is heard: whoever speaks before that loses a word. */
  readonly hasBegun = new Promise<void>((resolve) => {
    this.onFirst = resolve
  })
  private onClosed = () => {}
  /** Resolves when the microphone is switched off. */
  readonly hasClosed = new Promise<void>((resolve) => {
    this.onClosed = resolve
  })
  private finishing?: Promise<void>
  private hasLast = false
  private deadline?: NodeJS.Timeout
  private patience?: NodeJS.Timeout

  constructor(private readonly onLost: (error: string) => void) {}

  open(): void {
    this.isOn = true
    const lose = () => this.onLost(I18nKey.dictation.errors.microphoneLost)
    if (this.switchMicrophone(true)) this.deadline = setTimeout(lose, FIRST_SOUND_MS)
    else lose()
  }

  take({ pcm, isLast, error }: DictationSound): void {
    if (pcm?.byteLength) {
      if (this.write) this.write(pcm)
      else this.waiting.push(pcm)
      clearTimeout(this.deadline)
      this.onFirst()
      this.patience?.refresh()
    }
    if (!isLast && !error) return
    this.hasLast = true
    this.onLast?.()
    // Whoever has switched it off misses nothing.
    if (error && this.isOn) this.onLost(error)
  }

  connect(write: (pcm: Uint8Array) => void): void {
    for (const pcm of this.waiting.splice(0)) write(pcm)
    this.write = write
  }

  isOpen(): boolean {
    return this.isOn
  }

  /** Resolves when the last sound has gone to the engine, or waits for it. None comes from a page that has gone. */
  finish(page?: Sender): Promise<void> {
    this.finishing ??= this.takeRest(page)
    return this.finishing
  }

  /** Switches the microphone off without waiting for what it still has. */
  close(): void {
    if (!this.isOn) return
    this.isOn = false
    clearTimeout(this.deadline)
    this.switchMicrophone(false)
    this.onClosed()
  }

  private async takeRest(page?: Sender): Promise<void> {
    if (!this.isOn) return
    let stopWatchingPage: (() => void) | undefined
    await new Promise<void>((resolve) => {
      this.patience = setTimeout(resolve, page ? BUSY_PAGE_MS : LAST_SOUND_MS)
      this.onLast = resolve
      this.close()
      if (this.hasLast) resolve()
      stopWatchingPage = page?.onGone(() => resolve())
    })
    stopWatchingPage?.()
    clearTimeout(this.patience)
    this.patience = undefined
    this.write = undefined
    // Whoever let go of the key at once has said nothing.
    this.onFirst()
  }

  private switchMicrophone(isOn: boolean): boolean {
    const state = { dictationId: this.id, isOn }
    return syncDispatchAction.sendMessageToWindow(Windows.MainWindow, Channel.DictationMicrophone, state)
  }
}
