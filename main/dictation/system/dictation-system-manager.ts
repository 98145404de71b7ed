import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { adjustForScreenBounds, calculateWindowPosition, displayAt } from '@main/dictation/cli/window-placement'
import { EngineLifecycleManager } from '@main/dictation/engine/engine-lifecycle-manager'
import { notifyCopied } from '@main/dictation/typing/notify-copied'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import { clipboard, type Sender } from '@platform'
import { type DictationChangedState, type DictationStateChange, DictationStatus } from '@shared/dictation/events'
import type { ScreenPoint } from '@shared/dictation/helper-protocol'
import {
  type DictationEngineStatus,
  type DictationHabits,
  type DictationRuntimeState,
  type DictationSound,
  type DictationStartResult,
  type DictationStopResult,
  type DictationSystemConfig,
  type DictationSystemStatus,
  REWRITING_MS,
} from '@shared/dictation/system'
import { getDictationNoticeSize, getDictationWindowSize } from '@shared/dictation/window-sizes'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { Dictation } from './dictation'
import { findPlace, toOneLine, typeOrCopy } from './type-text'
import { type UntypedText, UntypedTexts } from './untyped-texts'

export const NOT_IN_INPUT = 'Cursor not in input area. Please click on a text input field first.'
export const CANCELLED = 'Dictation canceled'
const RESTART_PAUSE_MS = 1000
/** How long an error stays beside the text cursor. */
const SHOW_ERROR_MS = 4000
/** A key that was not held until then is lost from sight. */
const LISTEN_AHEAD_MS = 3000
/** The main window takes a text over sooner, or has gone. */
const HANDOVER_MS = 1000

const AT_REST: DictationSystemStatus[] = ['idle', 'ready', 'error']

/** Runs a dictation from its start to the typed text. One at a time; none of its methods rejects. */
export class DictationSystemManager {
  private static instance?: DictationSystemManager

  static getInstance(): DictationSystemManager {
    DictationSystemManager.instance ??= new DictationSystemManager()
    return DictationSystemManager.instance
  }

  private readonly window = DictationWindowManager.shared
  private readonly lifecycle = EngineLifecycleManager.shared
  private currentStatus: DictationSystemStatus = 'idle'
  private readonly onRest: (() => void)[] = []
  private config?: DictationSystemConfig
  private habits: DictationHabits = { typingMethod: 'direct', completeTranscription: false }
  private dictation?: Dictation
  /** These are heard, or were, while the text of the one before is still on its way. */
  private following: Dictation[] = []
  /** It becomes the next one if its key stays down. */
  private ahead?: { dictation: Dictation; timer: NodeJS.Timeout }
  /** The start or the end that is under way. */
  private transition: Promise<unknown> = Promise.resolve()
  private readonly untyped = new UntypedTexts()
  /** The window speaks of this one. */
  private shown?: Dictation
  private lastResultText = ''
  /** Nobody is told of anything from then on. */
  private isCleanedUp = false

  /** Another configuration replaces the present one, unless somebody is dictating. */
  initialize(config: DictationSystemConfig): Promise<boolean> {
    return observeOperation({
      event: 'dictation.system.initialize',
      context: { engineType: config.engineType, modelLocation: config.modelLocation },
      handler: async (collector) => {
        const isSame = isDeepStrictEqual(config, this.config)
        if (this.isBusy()) {
          // A page that was reloaded asks for what there still is.
          const isKept = isSame && this.dictation?.isCancelled === false
          collector.end({ status: isKept ? 'success' : 'fail', message: 'Dictation already in progress' })
          return isKept
        }
        this.isCleanedUp = false
        if (!isSame) {
          const { engineType, modelLocation, engineParams, engineMemoryMode = 'on_demand' } = config
          await this.lifecycle.initialize({ engineType, modelLocation, engineParams }, engineMemoryMode)
        }
        if (!(await this.window.initialize())) {
          this.status = 'error'
          collector.end({ status: 'fail', message: 'Dictation window missing' })
          return false
        }
        this.config = config
        // Somebody may have begun to dictate meanwhile, and must be able to end it.
        if (!this.isBusy()) this.status = 'ready'
        collector.end({ status: 'success', message: 'Dictation system initialized' })
        return true
      },
    })
  }

  /**
   * With `mayFollow`, also while the text of the last dictation is still on its way: whoever speaks on is heard, and this
   * dictation begins once that one has ended.
   */
  async start({ isHeld = false, mayFollow = false } = {}): Promise<DictationStartResult> {
    const ahead = this.takeAhead()
    if (!isHeld) ahead?.end()
    if (!this.config) return this.handleError('System not initialized', undefined, 'start-failed')
    const isFollowing = mayFollow && this.canFollow()
    if (this.isBusy() && !isFollowing) {
      ahead?.end()
      return { success: false, error: 'Dictation already in progress' }
    }
    const dictation = isHeld && ahead ? ahead : this.listen(isHeld)
    // Now, since the last text may take the focus elsewhere before this dictation has its turn.
    const finding = findPlace()
    finding.catch(() => {})
    const previous = isFollowing ? await this.waitForTurn(dictation) : this.admit(dictation)
    const { config } = this
    if (!previous || !config) return { success: false, error: CANCELLED }
    const starting = observeOperation({
      event: 'dictation.system.start',
      context: { engineType: config.engineType, realtimeDictation: config.realtimeDictation },
      handler: (collector) => this.begin(dictation, finding, previous, collector),
    })
    this.transition = starting
    return await starting
  }

  /** Without typing, the text waits for `inputProcessedText`. */
  async stop({ inputText = true }: { inputText?: boolean } = {}): Promise<DictationStopResult> {
    const { dictation } = this
    if (this.status !== 'dictating' || !dictation) return { success: false, error: 'No dictation in progress' }
    this.showHearing(false)
    this.status = 'processing'
    const stopping = observeOperation({
      event: 'dictation.system.stop',
      handler: (collector) => this.complete(dictation, inputText, collector),
    })
    this.transition = stopping
    return await stopping
  }

  /** The last dictation hears no more, and only its text is still on its way. */
  canFollow(): boolean {
    return this.isBusy() && this.newest()?.sound.isOpen() === false
  }

  /** A key that dictates while it is held goes down. What is said before it counts as held is heard already. */
  listenAhead(): void {
    this.stopListeningAhead()
    if (!this.config || (this.isBusy() && !this.canFollow())) return
    const timer = setTimeout(() => this.stopListeningAhead(), LISTEN_AHEAD_MS)
    this.ahead = { dictation: this.listen(true), timer }
  }

  /** The key was meant for something else. Nothing of what was heard is kept. */
  stopListeningAhead(): void {
    this.takeAhead()?.end()
  }

  /** For one that is still beginning: what is said from now on isn't meant for it. */
  stopHearing(): void {
    void this.newest()?.stopHearing()
    this.showHearing(false)
  }

  /** Only the one that follows. Answers false when there is none. */
  cancelFollowing(): boolean {
    const dictation = this.following.pop()
    if (!dictation) return false
    this.drop(dictation)
    this.showHearing(false)
    return true
  }

  /** Also during a start or a stop, which then leaves nothing behind and types nothing. */
  async cancel(): Promise<void> {
    await observeOperation({
      event: 'dictation.system.cancel',
      handler: async (collector) => {
        await this.abandon()
        await this.window.hide()
        this.status = 'idle'
        this.notifyStateChange('cancelled')
        collector.end({ status: 'success', message: CANCELLED })
      },
    }).catch(() => {})
  }

  /** For the end of dictation, or of the application: what was said is typed, without waiting for an AI service. */
  async finish(): Promise<void> {
    if (this.status === 'processing') await this.transition
    await this.stop({ inputText: false })
    await Promise.allSettled(this.untyped.getAll().map(([id, { text }]) => this.inputProcessedText(text, id)))
    if (this.isBusy()) await this.cancel()
  }

  async pause(isWaitDictationDone: boolean): Promise<void> {
    const { dictation } = this
    if (this.status !== 'dictating' || !dictation) return
    await observeOperation({
      event: 'dictation.system.pause',
      context: { waitForDone: isWaitDictationDone },
      handler: async (collector) => {
        await dictation.pause(isWaitDictationDone)
        this.status = 'paused'
        collector.end({ status: 'success', message: 'Dictation paused' })
      },
    }).catch((error) => this.handleEngineError(dictation, error))
  }

  async resume(): Promise<void> {
    const { dictation } = this
    if (this.status !== 'paused' || !dictation) return
    await observeOperation({
      event: 'dictation.system.resume',
      handler: async (collector) => {
        await dictation.resume()
        this.status = 'dictating'
        collector.end({ status: 'success', message: 'Dictation resumed' })
      },
    }).catch((error) => this.handleEngineError(dictation, error))
  }

  /** With the given configuration, or with the present one. A dictation is typed first, and a new one begins. */
  restart(next = this.config): Promise<boolean> {
    return observeOperation({
      event: 'dictation.system.restart',
      handler: async (collector) => {
        const { status } = this
        if (!next) {
          collector.end({ status: 'fail', message: 'Dictation system has no config to restart' })
          return false
        }
        const wasDictating = status === 'dictating'
        if (!wasDictating && !AT_REST.includes(status)) {
          const message = 'Dictation system restart ignored for active transition state'
          collector.end({ status: 'cancel', message, extra: { currentStatus: status } })
          return false
        }
        if (wasDictating) await this.stop()
        await this.cleanup()
        let isRestarted = await this.initialize(next)
        if (isRestarted) await this.lifecycle.handleEvent('dictation_enabled')
        if (isRestarted && wasDictating) {
          await sleep(RESTART_PAUSE_MS)
          isRestarted = (await this.start()).success
        }
        const done = wasDictating
          ? 'Dictation system restarted'
          : 'Dictation system restarted without starting dictation'
        if (isRestarted) collector.end({ status: 'success', message: done })
        else collector.end({ status: 'fail', message: 'Dictation system restart failed' })
        return isRestarted
      },
    }).catch(() => false)
  }

  async cleanup(): Promise<void> {
    this.isCleanedUp = true
    await observeOperation({
      event: 'dictation.system.cleanup',
      handler: async (collector) => {
        await this.abandon()
        await this.lifecycle.handleEvent('dictation_disabled')
        this.window.destroy()
        this.status = 'idle'
        this.config = undefined
        this.lastResultText = ''
        collector.end({ status: 'success', message: 'Dictation system cleaned up' })
      },
    }).catch(() => {})
  }

  /** The main window has an AI service rewrite the text of that dictation. */
  showRewriting(dictationId: number): void {
    const untyped = this.untyped.get(dictationId)
    if (!untyped) return
    untyped.isRewriting = true
    if (this.shown !== untyped.dictation) return
    this.window.sendStatus(DictationStatus.Rewriting)
    this.window.hideAfter(REWRITING_MS)
  }

  /** Their texts are typed as they were spoken. */
  endRewriting(): void {
    syncDispatchAction.sendMessageToWindow(Windows.MainWindow, Channel.DictationRewritingEnd)
  }

  isRewriting(): boolean {
    return this.untyped.isRewriting()
  }

  /**
   * Types what became of a text that `stop` did not type, into the window that was dictated into. Rejects when it could
   * not even be copied. No dictation has the number 0: then the focused window gets it, as long as dictation is on.
   */
  async inputProcessedText(text: string, dictationId = 0): Promise<{ success: boolean; fallbackToClipboard: boolean }> {
    const untyped = this.untyped.take(dictationId)
    try {
      return await this.typeProcessed(text, dictationId, untyped)
    } finally {
      untyped?.endTurn()
    }
  }

  private async typeProcessed(text: string, dictationId: number, { dictation, turn }: Partial<UntypedText> = {}) {
    // Its page had gone, and the next one brings the same words.
    const isTyped = dictationId !== 0 && !dictation
    if (isTyped || !text.trim()) return { success: true, fallbackToClipboard: false }
    if (!dictation && !this.window.isCreated()) throw new Error('Dictation is off')
    // An AI service may be quicker with the second sentence than with the first.
    await turn
    const isShown = () => dictation !== undefined && this.shown === dictation
    if (isShown()) this.window.sendStatus(DictationStatus.Inputting)
    const outcome = await typeOrCopy(text, {
      windowId: dictation?.windowId,
      typingMethod: this.habits.typingMethod,
      whenFree: () => this.waitForHands(),
      // Whoever dictates elsewhere by now stays there.
      getNextWindowId: () => this.dictation?.windowId,
    }).finally(() => {
      if (isShown()) void this.window.hide()
    })
    this.lastResultText = text
    if (outcome.fallbackToClipboard) await this.tellCopied(dictation)
    return { success: true, ...outcome }
  }

  takeSound(sound: DictationSound, page: Sender): void {
    const heard = [this.dictation, this.ahead?.dictation, ...this.following]
    const dictation = heard.find((one) => one?.sound.id === sound.dictationId)
    if (!dictation) return
    dictation.takeSound(sound, page)
    if (sound.volume !== undefined) this.window.showVolume(sound.volume)
  }

  setHabits(habits: DictationHabits): void {
    this.habits = habits
  }

  getStatus(): DictationSystemStatus {
    return this.status
  }

  /** Somebody dictates, or waits for the text. */
  isBusy(): boolean {
    return !AT_REST.includes(this.status)
  }

  getRuntimeState(): DictationRuntimeState {
    const { status, lastResultText } = this
    return {
      isDictating: status === 'dictating',
      isProcessing: status === 'processing',
      status,
      ...(lastResultText && { transcribeText: lastResultText }),
      timestamp: Date.now(),
    }
  }

  isInitialized(): boolean {
    return this.config !== undefined
  }

  async getDebugInfo() {
    return { status: this.status, initialized: this.isInitialized(), engineType: this.config?.engineType }
  }

  async getEngineStatus(): Promise<DictationEngineStatus> {
    const { lastLoadTime, lastReleaseTime, ...state } = this.lifecycle.getEngineState()
    return { ...state, lastLoadTime: lastLoadTime?.toISOString(), lastReleaseTime: lastReleaseTime?.toISOString() }
  }

  async setEngineMemoryMode(mode: string): Promise<boolean> {
    if (mode !== 'on_demand' && mode !== 'resident') return false
    this.lifecycle.setMemoryMode(mode)
    return true
  }

  /** Beside the text cursor, and on its screen. */
  calculateWindowPosition(cursor: ScreenPoint, size = getDictationWindowSize(this.showsText())): ScreenPoint {
    return adjustForScreenBounds(calculateWindowPosition(cursor, size), size, displayAt(cursor).bounds)
  }

  private get status(): DictationSystemStatus {
    return this.currentStatus
  }

  private set status(status) {
    this.currentStatus = status
    if (!this.isBusy()) for (const resume of this.onRest.splice(0)) resume()
  }

  /** People speak as soon as they have pressed the key, and whether anybody could type takes a while to find out. */
  private listen(isHeld: boolean): Dictation {
    const dictation = new Dictation(isHeld, {
      text: (text) => this.window.showTranscription(text),
      failed: (error) => void this.handleEngineError(dictation, error),
      pageGone: () => void this.typeWhatWasSaid(dictation),
      soundLost: (failing) => {
        this.showHearing(false)
        this.status = 'processing'
        this.transition = failing
      },
    })
    dictation.sound.open()
    return dictation
  }

  private takeAhead(): Dictation | undefined {
    const { ahead } = this
    clearTimeout(ahead?.timer)
    this.ahead = undefined
    return ahead?.dictation
  }

  private newest(): Dictation | undefined {
    return this.following.at(-1) ?? this.dictation
  }

  /** Answers the status before, or nothing when it was cancelled meanwhile. */
  private async waitForTurn(dictation: Dictation): Promise<DictationSystemStatus | undefined> {
    this.following.push(dictation)
    this.window.startRecording()
    while (this.isBusy() && !dictation.isCancelled) await new Promise<void>((resolve) => this.onRest.push(resolve))
    if (dictation.isCancelled) return undefined
    this.following.shift()
    return this.admit(dictation)
  }

  private admit(dictation: Dictation): DictationSystemStatus {
    const previous = this.status
    this.status = 'loading'
    this.dictation = dictation
    return previous
  }

  /** Nobody can type while the user holds the key of the next dictation. */
  private async waitForHands(): Promise<void> {
    const findHeld = () => [this.dictation, ...this.following].find((one) => one?.isHeld && one.sound.isOpen())
    for (let held = findHeld(); held; held = findHeld()) await held.sound.hasClosed
  }

  private showHearing(isOn: boolean): void {
    if (isOn) this.window.startRecording()
    else this.window.stopRecording()
    syncDispatchAction.sendMessageToWindow(Windows.MainWindow, Channel.DictationHearing, { isOn })
  }

  private showsText(): boolean {
    return this.window.isRealtimeMode() || this.config?.realtimeDictation === true
  }

  private async begin(
    dictation: Dictation,
    finding: ReturnType<typeof findPlace>,
    previous: DictationSystemStatus,
    collector: OperationCollector,
  ): Promise<DictationStartResult> {
    const step = (name: string) => {
      if (dictation.isCancelled) throw new Error(CANCELLED)
      collector.addContext({ step: name })
    }
    try {
      step('getting_focus_info')
      const { isInInputArea, focusedWindow, cursorPosition, error } = await finding
      if (error) throw new Error(error)
      if (!isInInputArea) {
        dictation.end()
        if (!dictation.isCancelled) {
          this.dictation = undefined
          this.status = previous
        }
        collector.end({ status: 'fail', message: 'Cursor not in input area' })
        return { success: false, error: NOT_IN_INPUT }
      }
      dictation.windowId = focusedWindow?.appId
      dictation.cursor = cursorPosition
      if (!cursorPosition) throw new Error('Failed to get cursor position')

      step('showing_window')
      const position = this.calculateWindowPosition(cursorPosition)
      collector.addExtra({ focusSaved: focusedWindow !== undefined, cursorPosition, windowPosition: position })
      this.shown = dictation
      await this.window.showAt(position, { realtimeDictation: this.showsText() })
      step('starting_engine')
      this.showHearing(true)
      if (!dictation.sound.isOpen()) this.showHearing(false)
      await dictation.borrowEngine()
      step('started')

      this.status = 'dictating'
      this.notifyStateChange('started')
      collector.end({ status: 'success', message: 'Dictation started' })
      return { success: true }
    } catch (error) {
      collector.end({ status: 'fail', extra: { error: tryGetErrorMessage(error) } })
      // Whoever cancelled it clears up.
      if (dictation.isCancelled) return { success: false, error: CANCELLED }
      await this.putAway(dictation)
      return this.handleError('Failed to start dictation', error, 'start-failed')
    }
  }

  private async complete(
    dictation: Dictation,
    shouldType: boolean,
    collector: OperationCollector,
  ): Promise<DictationStopResult> {
    try {
      const text = toOneLine(await dictation.finish(this.habits.completeTranscription))
      collector.addExtra({ transcriptsLength: text.length })
      if (dictation.isCancelled) return { success: false, error: CANCELLED }
      const { windowId, page } = dictation
      const dictationId = dictation.sound.id
      const { typingMethod } = this.habits
      // Without its page, nobody would take the text over.
      const isTyped = text !== '' && (shouldType || !page || page.isGone())
      if (isTyped) this.window.sendStatus(DictationStatus.Inputting)
      const { fallbackToClipboard } = isTyped
        ? await typeOrCopy(text, { windowId, typingMethod, whenFree: () => this.waitForHands() })
        : { fallbackToClipboard: false }
      if (dictation.isCancelled) return { success: false, error: CANCELLED }

      dictation.end()
      const isUntyped = text !== '' && !isTyped
      if (isUntyped) this.handOver(dictation, text)
      else await this.window.hide()
      this.dictation = undefined
      this.lastResultText = text
      this.status = 'idle'
      this.notifyStateChange('stopped', { transcribeText: text, fallbackToClipboard, isDelivered: isTyped })
      await this.lifecycle.handleEvent('dictation_deactivated')
      if (fallbackToClipboard) await this.tellCopied(dictation)
      collector.end({ status: 'success', message: 'Dictation stopped' })
      return { success: isTyped || !shouldType, text, fallbackToClipboard, ...(isUntyped && { dictationId }) }
    } catch (error) {
      collector.end({ status: 'fail', extra: { error: tryGetErrorMessage(error) } })
      if (dictation.isCancelled) return { success: false, error: CANCELLED }
      const fallbackToClipboard = await keepHeardText(dictation)
      await this.putAway(dictation)
      const failure = this.handleError('Failed to stop dictation', error, 'error', { fallbackToClipboard })
      if (fallbackToClipboard) await this.tellCopied(dictation)
      return failure
    }
  }

  /** For a dictation whose page has gone: nobody hears the rest. */
  private async typeWhatWasSaid(dictation: Dictation): Promise<void> {
    // It may still wait for its turn, be starting, or be ending already.
    for (let last: unknown; last !== this.transition; ) {
      last = this.transition
      await last
    }
    if (this.dictation !== dictation) return
    await this.resume()
    await this.stop()
  }

  /** Leaves the text to the main window. What that makes of it goes with the page, but not the words. */
  private handOver(dictation: Dictation, text: string): void {
    const { id } = dictation.sound
    const untyped = this.untyped.add(dictation, text)
    this.window.hideAfter(HANDOVER_MS)
    untyped.stopWatchingPage = dictation.page?.onGone(() => {
      if (!this.isCleanedUp) void this.inputProcessedText(text, id).catch(() => {})
    })
  }

  /** Ends whatever is under way, without a word to anybody. */
  private async abandon(): Promise<void> {
    this.stopListeningAhead()
    for (const following of this.following.splice(0)) this.drop(following)
    const { dictation } = this
    if (!dictation) return
    dictation.isCancelled = true
    if (this.status === 'dictating' || this.status === 'paused') this.status = 'processing'
    await this.putAway(dictation)
    await this.transition
    // A start may have shown the window and loaded the engine meanwhile.
    await this.putAway(dictation)
  }

  /** One that has not begun yet. */
  private drop(dictation: Dictation): void {
    dictation.isCancelled = true
    dictation.end()
  }

  private async putAway(dictation: Dictation): Promise<void> {
    dictation.end()
    await this.window.hide()
    await this.lifecycle.handleEvent('dictation_deactivated')
    if (this.dictation === dictation) this.dictation = undefined
  }

  /** The error shows where the user looks, and what was heard until then is on the clipboard. */
  private async handleEngineError(dictation: Dictation, failure: unknown): Promise<void> {
    if (this.dictation !== dictation || dictation.isCancelled) return
    const error = tryGetErrorMessage(failure)
    this.dictation = undefined
    this.status = 'error'
    dictation.end()
    // Before anything is waited for: the next dictation may need an engine by then.
    const releasing = this.lifecycle.handleEvent('dictation_deactivated')
    this.window.showError(error)
    const fallbackToClipboard = await keepHeardText(dictation)
    this.notifyStateChange('error', { error, fallbackToClipboard })
    if (fallbackToClipboard) await this.tellCopied(dictation)
    else if (this.shown === dictation) this.window.hideAfter(SHOW_ERROR_MS)
    await releasing
  }

  /** Where the user looks, or in a notification once the next dictation shows there. */
  private async tellCopied(dictation?: Dictation): Promise<void> {
    const cursor = dictation && this.shown === dictation && this.window.isCreated() ? dictation.cursor : undefined
    if (cursor) this.window.showCopied(this.calculateWindowPosition(cursor, getDictationNoticeSize()))
    else await notifyCopied()
  }

  private handleError(
    message: string,
    failure: unknown,
    type: DictationStateChange['type'],
    more?: DictationChangedState,
  ): { success: false; error: string } {
    // A reason that was written for people stands alone.
    const reason = failure === undefined ? undefined : extractI18nKeyFromMessage(tryGetErrorMessage(failure))
    const error = reason ?? (failure === undefined ? message : `${message}: ${String(failure)}`)
    this.status = 'error'
    this.notifyStateChange(type, { ...more, error })
    return { success: false, error }
  }

  private notifyStateChange(type: DictationStateChange['type'], more?: DictationChangedState): void {
    if (this.isCleanedUp) return
    const state = { ...this.getRuntimeState(), ...more }
    syncDispatchAction.dispatch(Channel.DictationStateChanged, { type, state })
  }
}

/** Answers whether there is text on the clipboard now. */
async function keepHeardText(dictation: Dictation): Promise<boolean> {
  const text = toOneLine(dictation.getHeardText())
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
