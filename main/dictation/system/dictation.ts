import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { clipboard } from '@platform'
import { type DictationChangedState, type DictationStateChange, DictationStatus } from '@shared/dictation/events'
import type {
  DictationHabits,
  DictationStartResult,
  DictationStopResult,
  DictationSystemConfig,
} from '@shared/dictation/system'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { DictationPill } from './dictation-pill'
import { Hearing } from './hearing'
import { findPlace, toOneLine, typeOrCopy } from './type-text'

export const NOT_IN_INPUT = 'Cursor not in input area. Please click on a text input field first.'
export const CANCELLED = 'Dictation canceled'

const cancelled = { success: false, error: CANCELLED } as const

/** What all dictations share. */
export interface DictationDesk {
  readonly config?: DictationSystemConfig
  readonly habits: DictationHabits
  readonly pill: DictationPill
  /** Resolves when no key is held to dictate, with the number of dictations that a held key has begun so far. */
  waitForHands(): Promise<number>
  /** The main window gives the text back, and may have it rewritten before. */
  handOver(dictation: Dictation, text: string): void
  /** The next one can begin. Without a status, it is as if this one had never been. */
  leave(dictation: Dictation, status?: 'idle' | 'error'): void
  tell(type: DictationStateChange['type'], more?: DictationChangedState): void
}

/** One dictation, from the key to the typed text. Whatever happens to it, it ends in `leave`. No method rejects. */
export class Dictation {
  status: 'waiting' | 'loading' | 'dictating' | 'paused' | 'processing' = 'waiting'
  /** The user has thought better of it. */
  isCancelled = false
  /** Gets the text. */
  windowId?: string
  readonly hearing: Hearing
  /** The start or the end that is under way. */
  work: Promise<unknown> = Promise.resolve()
  private takeTurn = () => {}
  private readonly turn = new Promise<void>((resolve) => {
    this.takeTurn = resolve
  })
  private hasLeft = false

  /**
   * It listens from now on: people speak as soon as they have pressed the key, and whether anybody could type takes a
   * while to find out. `isHeld`: by a key, which ends it when it is let go.
   */
  constructor(
    readonly isHeld: boolean,
    private readonly desk: DictationDesk,
  ) {
    this.hearing = new Hearing({
      text: (text) => desk.pill.window.showTranscription(text),
      failed: (error) => void this.fail(error),
      pageGone: () => void this.typeWhatWasSaid(),
      soundLost: (failing) => {
        this.endHearing()
        this.work = failing
      },
    })
    this.hearing.sound.open()
  }

  get id(): number {
    return this.hearing.sound.id
  }

  /** Begins when it is let in. */
  start(): Promise<DictationStartResult> {
    // Now, since the last text may take the focus elsewhere until then.
    const finding = findPlace()
    finding.catch(() => {})
    const starting = this.turn.then(() => this.begin(finding))
    this.work = starting
    return starting
  }

  /** All others before it have left. */
  letIn(): void {
    if (this.status === 'waiting') this.status = 'loading'
    this.takeTurn()
  }

  /** Without typing, the text is handed over. */
  stop(shouldType = true): Promise<DictationStopResult> {
    this.endHearing()
    const stopping = observeOperation({
      event: 'dictation.system.stop',
      handler: (collector) => this.complete(shouldType, collector),
    })
    this.work = stopping
    return stopping
  }

  async pause(isWaitDictationDone: boolean): Promise<void> {
    if (this.status !== 'dictating') return
    await observeOperation({
      event: 'dictation.system.pause',
      context: { waitForDone: isWaitDictationDone },
      handler: async (collector) => {
        await this.hearing.pause(isWaitDictationDone)
        this.status = 'paused'
        collector.end({ status: 'success', message: 'Dictation paused' })
      },
    }).catch((error) => this.fail(error))
  }

  async resume(): Promise<void> {
    if (this.status !== 'paused') return
    await observeOperation({
      event: 'dictation.system.resume',
      handler: async (collector) => {
        await this.hearing.resume()
        this.status = 'dictating'
        collector.end({ status: 'success', message: 'Dictation resumed' })
      },
    }).catch((error) => this.fail(error))
  }

  /** For one that has not begun. */
  drop(): void {
    this.isCancelled = true
    void this.hearing.end()
    this.takeTurn()
  }

  /** Also during a start or a stop, which then leaves nothing behind and types nothing. */
  async cancel(): Promise<void> {
    this.drop()
    if (this.status !== 'loading') this.status = 'processing'
    await this.desk.pill.window.hide()
    await this.work
    // A start may have shown it meanwhile.
    await this.desk.pill.window.hide()
    await this.leave('idle')
  }

  private endHearing(): void {
    this.desk.pill.showHearing(false)
    this.status = 'processing'
  }

  private async begin(finding: ReturnType<typeof findPlace>): Promise<DictationStartResult> {
    const { config } = this.desk
    if (!config) await this.leave()
    if (this.isCancelled || !config) return cancelled
    return observeOperation<DictationStartResult>({
      event: 'dictation.system.start',
      context: { engineType: config.engineType, realtimeDictation: config.realtimeDictation },
      handler: async (collector) => {
        try {
          return await this.open(finding, collector)
        } catch (error) {
          collector.end({ status: 'fail', extra: { error: tryGetErrorMessage(error) } })
          return this.isCancelled ? cancelled : this.fail(error, 'Failed to start dictation', 'start-failed')
        }
      },
    })
  }

  private async open(
    finding: ReturnType<typeof findPlace>,
    collector: OperationCollector,
  ): Promise<DictationStartResult> {
    const { pill, tell } = this.desk
    const step = (name: string) => {
      if (this.isCancelled) throw new Error(CANCELLED)
      collector.addContext({ step: name })
    }
    step('getting_focus_info')
    const { isInInputArea, focusedWindow, cursorPosition, error } = await finding
    if (error) throw new Error(error)
    if (!isInInputArea) {
      if (!this.isCancelled) await this.leave()
      collector.end({ status: 'fail', message: 'Cursor not in input area' })
      return { success: false, error: NOT_IN_INPUT }
    }
    this.windowId = focusedWindow?.appId
    if (!cursorPosition) throw new Error('Failed to get cursor position')

    step('showing_window')
    collector.addExtra({ focusSaved: focusedWindow !== undefined, cursorPosition })
    await pill.show(this, cursorPosition)
    step('starting_engine')
    pill.showHearing(true)
    if (!this.hearing.sound.isOpen()) pill.showHearing(false)
    await this.hearing.borrowEngine()
    step('started')

    this.status = 'dictating'
    tell('started')
    collector.end({ status: 'success', message: 'Dictation started' })
    return { success: true }
  }

  private async complete(shouldType: boolean, collector: OperationCollector): Promise<DictationStopResult> {
    const { habits, pill, tell, handOver, waitForHands } = this.desk
    const { windowId, hearing } = this
    try {
      const text = toOneLine(await hearing.finish(habits.completeTranscription))
      collector.addExtra({ transcriptsLength: text.length })
      if (this.isCancelled) return cancelled
      const { typingMethod } = habits
      // Without its page, nobody would take the text over.
      const isTyped = text !== '' && (shouldType || !hearing.page || hearing.page.isGone())
      if (isTyped) pill.window.sendStatus(DictationStatus.Inputting)
      const { fallbackToClipboard } = isTyped
        ? await typeOrCopy(text, { windowId, typingMethod, whenFree: waitForHands })
        : { fallbackToClipboard: false }
      if (this.isCancelled) return cancelled

      const isUntyped = text !== '' && !isTyped
      if (isUntyped) handOver(this, text)
      else await pill.window.hide()
      const leaving = this.leave('idle')
      tell('stopped', { transcribeText: text, fallbackToClipboard, isDelivered: isTyped })
      await leaving
      if (fallbackToClipboard) await pill.tellCopied(this)
      collector.end({ status: 'success', message: 'Dictation stopped' })
      const dictationId = isUntyped ? this.id : undefined
      return { success: isTyped || !shouldType, text, fallbackToClipboard, ...(isUntyped && { dictationId }) }
    } catch (error) {
      collector.end({ status: 'fail', extra: { error: tryGetErrorMessage(error) } })
      return this.isCancelled ? cancelled : this.fail(error, 'Failed to stop dictation')
    }
  }

  /** Its page has gone, and nobody hears the rest. It may still wait for its turn, be starting, or be ending already. */
  private async typeWhatWasSaid(): Promise<void> {
    await this.work
    await this.resume()
    if (this.status === 'dictating') await this.stop()
  }

  /** The error shows where the user looks, and what was heard until then is on the clipboard. */
  private async fail(
    failure: unknown,
    message?: string,
    type: DictationStateChange['type'] = 'error',
  ): Promise<{ success: false; error: string }> {
    const reason = tryGetErrorMessage(failure)
    // A reason that was written for people stands alone.
    const error = extractI18nKeyFromMessage(reason) ?? (message ? `${message}: ${String(failure)}` : reason)
    if (this.hasLeft || this.isCancelled) return { success: false, error }
    const { pill, tell } = this.desk
    const leaving = this.leave('error')
    pill.showError(this, error)
    const fallbackToClipboard = await keepText(this.hearing.getHeardText())
    tell(type, { error, fallbackToClipboard })
    if (fallbackToClipboard) await pill.tellCopied(this)
    await leaving
    return { success: false, error }
  }

  /** Gives back the microphone, the engine and its place, in one step. Resolves when the engine rests. */
  private async leave(status?: 'idle' | 'error'): Promise<void> {
    if (this.hasLeft) return
    this.hasLeft = true
    const resting = this.hearing.end()
    this.desk.leave(this, status)
    await resting
  }
}

/** Answers whether there is text on the clipboard now. */
async function keepText(heard: string): Promise<boolean> {
  const text = toOneLine(heard)
  if (!text) return false
  try {
    await clipboard.writeText(text)
    return true
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'dictation.system.copy-failed', message: 'Failed to copy what was heard', extra })
    return false
  }
}
