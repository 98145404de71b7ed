import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { observeOperation } from '@main/core/observe'
import { EngineLifecycleManager } from '@main/dictation/engine/engine-lifecycle-manager'
import type { Sender } from '@platform'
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
  NOT_INITIALIZED,
  REWRITING_MS,
} from '@shared/dictation/system'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { CANCELLED, Dictation, type DictationDesk } from './dictation'
import { DictationPill } from './dictation-pill'
import { typeOrCopy } from './type-text'
import { type UntypedText, UntypedTexts } from './untyped-texts'

const RESTART_PAUSE_MS = 1000
/** A key that was not held until then is lost from sight. */
const LISTEN_AHEAD_MS = 3000
/** The main window takes a text over sooner, or has gone. */
const HANDOVER_MS = 1000

/** Keeps dictations in order: one has the engine, those after it are heard, and texts are typed as they were spoken. */
export class DictationSystemManager implements DictationDesk {
  private static instance?: DictationSystemManager

  static getInstance(): DictationSystemManager {
    DictationSystemManager.instance ??= new DictationSystemManager()
    return DictationSystemManager.instance
  }

  config?: DictationSystemConfig
  habits: DictationHabits = { typingMethod: 'direct', completeTranscription: false }
  readonly pill = new DictationPill()
  private readonly lifecycle = EngineLifecycleManager.shared
  /** The first has the engine. Those after it are heard, or were, while its text is still on its way. */
  private line: Dictation[] = []
  /** It joins the line if its key stays down. */
  private ahead?: { dictation: Dictation; timer: NodeJS.Timeout }
  private readonly untyped = new UntypedTexts()
  /** While nobody dictates. */
  private restStatus: 'idle' | 'ready' | 'error' = 'idle'
  private lastResultText = ''
  /** How many dictations a held key has begun. */
  private holds = 0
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
          const isKept = isSame && this.line[0]?.isCancelled === false
          collector.end({ status: isKept ? 'success' : 'fail', message: 'Dictation already in progress' })
          return isKept
        }
        this.isCleanedUp = false
        if (!isSame) {
          const { engineType, modelLocation, engineParams, engineMemoryMode = 'on_demand' } = config
          await this.lifecycle.initialize({ engineType, modelLocation, engineParams }, engineMemoryMode)
        }
        if (!(await this.pill.window.initialize())) {
          this.restStatus = 'error'
          collector.end({ status: 'fail', message: 'Dictation window missing' })
          return false
        }
        this.config = config
        this.pill.showsText = config.realtimeDictation === true
        this.restStatus = 'ready'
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
    const isFollowing = mayFollow && this.canFollow()
    const isFree = isFollowing || !this.isBusy()
    if (!isHeld || !isFree || !this.config) ahead?.drop()
    if (!this.config) return this.refuse(NOT_INITIALIZED)
    if (!isFree) return { success: false, error: 'Dictation already in progress' }
    const dictation = (isHeld && ahead) || new Dictation(isHeld, this)
    this.line.push(dictation)
    if (isHeld) this.holds += 1
    const starting = dictation.start()
    if (isFollowing) this.pill.window.startRecording()
    else this.letNextIn()
    return await starting
  }

  /** Without typing, the text waits for `inputProcessedText`. */
  async stop({ inputText = true }: { inputText?: boolean } = {}): Promise<DictationStopResult> {
    const [dictation] = this.line
    if (dictation?.status !== 'dictating') return { success: false, error: 'No dictation in progress' }
    return await dictation.stop(inputText)
  }

  /** The last dictation hears no more, and only its text is still on its way. */
  canFollow(): boolean {
    return this.line.at(-1)?.hearing.sound.isOpen() === false
  }

  /** A key that dictates while it is held goes down. What is said before it counts as held is heard already. */
  listenAhead(): void {
    this.stopListeningAhead()
    if (!this.config || (this.isBusy() && !this.canFollow())) return
    const timer = setTimeout(() => this.stopListeningAhead(), LISTEN_AHEAD_MS)
    this.ahead = { dictation: new Dictation(true, this), timer }
  }

  /** The key was meant for something else. Nothing of what was heard is kept. */
  stopListeningAhead(): void {
    this.takeAhead()?.drop()
  }

  /** For one that is still beginning: what is said from now on isn't meant for it. */
  stopHearing(): void {
    void this.line.at(-1)?.hearing.stopHearing()
    this.pill.showHearing(false)
  }

  /** Only the one that follows. Answers false when there is none. */
  cancelFollowing(): boolean {
    if (this.line.length < 2) return false
    this.line.pop()?.drop()
    this.pill.showHearing(false)
    return true
  }

  /** Also during a start or a stop, which then leaves nothing behind and types nothing. */
  async cancel(): Promise<void> {
    await observeOperation({
      event: 'dictation.system.cancel',
      handler: async (collector) => {
        await this.abandon()
        await this.pill.window.hide()
        this.restStatus = 'idle'
        this.tell('cancelled')
        collector.end({ status: 'success', message: CANCELLED })
      },
    }).catch(() => {})
  }

  /** For the end of dictation, or of the application: what was said is typed, without waiting for an AI service. */
  async finish(): Promise<void> {
    // The engine may still load for a while, and nobody expects to be heard by then.
    this.stopHearing()
    this.endRewriting()
    const spoken: string[] = []
    for (const { work } of [...this.line]) {
      // What was said, or is being said, may still wait for the engine.
      await work
      const { text = '', dictationId } = await this.stop({ inputText: false })
      if (dictationId) spoken.push(text)
    }
    await Promise.allSettled(this.untyped.getAll().map(([id, { text }]) => this.inputProcessedText(text, id)))
    // For the history, which the main window keeps.
    for (const transcribeText of spoken) this.tell('stopped', { transcribeText, isDelivered: true })
    if (this.isBusy()) await this.cancel()
  }

  async pause(isWaitDictationDone: boolean): Promise<void> {
    await this.line[0]?.pause(isWaitDictationDone)
  }

  async resume(): Promise<void> {
    await this.line[0]?.resume()
  }

  /** With the given configuration, or with the present one. A dictation is typed first, and a new one begins. */
  restart(next = this.config): Promise<boolean> {
    return observeOperation({
      event: 'dictation.system.restart',
      handler: async (collector) => {
        const status = this.getStatus()
        if (!next) {
          collector.end({ status: 'fail', message: 'Dictation system has no config to restart' })
          return false
        }
        const wasDictating = status === 'dictating'
        if (!wasDictating && this.isBusy()) {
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
        this.pill.window.destroy()
        this.restStatus = 'idle'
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
    if (!this.pill.speaksOf(untyped.dictation)) return
    this.pill.window.sendStatus(DictationStatus.Rewriting)
    this.pill.window.hideAfter(REWRITING_MS)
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
    if (!dictation && !this.pill.window.isCreated()) throw new Error('Dictation is off')
    // An AI service may be quicker with the second sentence than with the first.
    await turn
    if (this.pill.speaksOf(dictation)) this.pill.window.sendStatus(DictationStatus.Inputting)
    const outcome = await typeOrCopy(text, {
      windowId: dictation?.windowId,
      typingMethod: this.habits.typingMethod,
      whenFree: this.waitForHands,
      // Whoever dictates elsewhere by now stays there.
      getNextWindowId: () => this.line[0]?.windowId,
    }).finally(() => {
      if (this.pill.speaksOf(dictation)) void this.pill.window.hide()
    })
    this.lastResultText = text
    if (outcome.fallbackToClipboard) await this.pill.tellCopied(dictation)
    return { success: true, ...outcome }
  }

  takeSound(sound: DictationSound, page: Sender): void {
    const dictation = [this.ahead?.dictation, ...this.line].find((one) => one?.id === sound.dictationId)
    if (!dictation) return
    dictation.hearing.takeSound(sound, page)
    if (sound.volume !== undefined) this.pill.window.showVolume(sound.volume)
  }

  setHabits(habits: DictationHabits): void {
    this.habits = habits
  }

  getStatus(): DictationSystemStatus {
    const status = this.line[0]?.status ?? 'waiting'
    return status === 'waiting' ? this.restStatus : status
  }

  /** Somebody dictates, or waits for the text. */
  isBusy(): boolean {
    return this.line.length > 0
  }

  getRuntimeState(): DictationRuntimeState {
    const { lastResultText } = this
    const status = this.getStatus()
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
    return { status: this.getStatus(), initialized: this.isInitialized(), engineType: this.config?.engineType }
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
  calculateWindowPosition(...place: Parameters<DictationPill['placeFor']>): ScreenPoint {
    return this.pill.placeFor(...place)
  }

  /** Nobody can type while the user holds the key of the next dictation. */
  readonly waitForHands = async (): Promise<number> => {
    const findHeld = () => this.line.find(({ isHeld, hearing }) => isHeld && hearing.sound.isOpen())
    for (let held = findHeld(); held; held = findHeld()) await held.hearing.sound.hasClosed
    return this.holds
  }

  /** What the main window makes of a text goes with its page, but not the words. */
  readonly handOver = (dictation: Dictation, text: string): void => {
    const untyped = this.untyped.add(dictation, text)
    this.pill.window.hideAfter(HANDOVER_MS)
    untyped.stopWatchingPage = dictation.hearing.page?.onGone(() => {
      if (!this.isCleanedUp) void this.inputProcessedText(text, dictation.id).catch(() => {})
    })
  }

  leave(dictation: Dictation, status = this.restStatus): void {
    this.line = this.line.filter((one) => one !== dictation)
    this.restStatus = status
    // After whoever left has told of its end.
    queueMicrotask(() => this.letNextIn())
  }

  readonly tell = (type: DictationStateChange['type'], more?: DictationChangedState): void => {
    if (more?.transcribeText !== undefined) this.lastResultText = more.transcribeText
    if (this.isCleanedUp) return
    const state = { ...this.getRuntimeState(), ...more }
    syncDispatchAction.dispatch(Channel.DictationStateChanged, { type, state })
  }

  private letNextIn(): void {
    this.line[0]?.letIn()
  }

  private takeAhead(): Dictation | undefined {
    const { ahead } = this
    clearTimeout(ahead?.timer)
    this.ahead = undefined
    return ahead?.dictation
  }

  /** Ends whatever is under way, without a word to anybody. */
  private async abandon(): Promise<void> {
    this.stopListeningAhead()
    for (const following of this.line.splice(1)) following.drop()
    await this.line[0]?.cancel()
  }

  private refuse(error: string): { success: false; error: string } {
    this.restStatus = 'error'
    this.tell('start-failed', { error })
    return { success: false, error }
  }
}
