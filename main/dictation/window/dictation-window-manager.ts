/*
 * Keeps a single window for the dictation display, creates it when it is first needed and reuses
 * it until it is destroyed or closes. Showing goes from taking the mode, which decides the size,
 * to placing the window and then telling its page the status and mode. What happens is sent to the
 * page and, for several events, also to the registered callbacks. The methods share a record of
 * the window's state, which is kept here and not asked of the window, and one timer for hiding it
 * later.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { setWindowReference } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { displayAt } from '@main/dictation/cli/window-placement'
import { createChildWindow, loadChildWindowEntry } from '@main/windows/child-window'
import { type DesktopWindow, displays, type Page } from '@platform'
import { DictationStatus } from '@shared/dictation/events'
import type { ScreenPoint } from '@shared/dictation/helper-protocol'
import { getDictationNoticeSize, getDictationWindowSize } from '@shared/dictation/window-sizes'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { AppEvent, EventArguments, EventChannel } from '@shared/types/events'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'

interface Size {
  width: number
  height: number
}

interface WindowState {
  isCreated: boolean
  isVisible: boolean
  isRecording: boolean
  /**
   * As last given when the window was placed. Bounds set through applyBoundsIfVisible() do not
   * change it.
   */
  position?: ScreenPoint
  size?: Size
}

export interface DictationWindowCallbacks {
  onRecordingStart?(): void
  onRecordingStop?(): void
  onTranscriptionComplete?(text: string): void
  onError?(error: string): void
  onStateChange?(status: DictationStatus): void
}

/**
 * Spread into a new object at each use, since the state is changed in place and would otherwise
 * alter this constant.
 */
const NO_WINDOW: WindowState = { isCreated: false, isVisible: false, isRecording: false }
const VERIFY_SHOWN_AFTER_MS = 100
const QUICK_TEST_MS = 3000
const SHOW_NOTICE_MS = 4000

/** The pill or bar that shows a dictation beside the text cursor, and never takes the keyboard. */
export class DictationWindowManager {
  static readonly shared = new DictationWindowManager()

  private window?: DesktopWindow
  private creating?: Promise<boolean>
  private state = { ...NO_WINDOW }
  private windowSize = getDictationWindowSize(false)
  private isRealtime = false
  private hasDebugMode = false
  private callbacks: DictationWindowCallbacks = {}
  /**
   * At most one is pending. Placing, hiding or destroying the window cancels it.
   */
  private hiding?: NodeJS.Timeout

  /** Creates the window, hidden. Answers whether there is one. */
  initialize(): Promise<boolean> {
    if (this.liveWindow()) {
      OBS_LOGGER.warn({ event: 'dictation.window.initialize', message: 'Window already initialized' })
      return Promise.resolve(true)
    }
    // Calls that come while a window is being created share its promise, so no second window
    // arises. It is cleared afterwards, also on failure, so that a later call can try again.
    this.creating ??= this.create().finally(() => {
      this.creating = undefined
    })
    return this.creating
  }

  /** The point is the window's top left corner. Rejects when no window can be had. */
  showAt(position: ScreenPoint, { activate = false, realtimeDictation = false } = {}): Promise<void> {
    return observeOperation({
      event: 'dictation.window.show',
      context: { position, activate, realtimeDictation },
      handler: async (collector) => {
        // Ends the observed operation with a log message before it throws the error that the
        // caller gets.
        const fail = (message: string, error: string): never => {
          collector.end({ status: 'fail', message })
          throw new Error(error)
        }
        if (!this.liveWindow() && !(await this.initialize())) {
          fail('Window initialization failed', 'Failed to initialize window')
        }
        // Has to come before placing, because it sets the size that the bounds are made of.
        this.takeMode(realtimeDictation)
        collector.addContext({ windowSize: this.windowSize })
        // Looked up again, since initialize() may only just have put it there.
        const window = this.liveWindow()
        if (!window) return fail('Window instance unavailable', 'Window instance is null or destroyed')

        this.place(window, { ...position, ...this.windowSize }, activate)
        this.sendStatus(DictationStatus.Idle)
        this.sendToRenderer(Channel.DictationRealtimeMode, { realtimeDictation })
        setTimeout(() => logPostShowVerification(window), VERIFY_SHOWN_AFTER_MS)
        collector.end({ status: 'success', message: 'Window shown' })
      },
    })
  }

  /** Says for a few seconds that a text is on the clipboard. That takes words, so a bar shows in either mode. */
  showCopied(position: ScreenPoint): void {
    // Creates no window: without one the notice is skipped.
    const window = this.liveWindow()
    if (!window) return
    // The notice's size goes into these bounds only. The remembered size and mode stay, so the
    // next showAt() is not affected.
    this.place(window, { ...position, ...getDictationNoticeSize() })
    this.sendStatus(DictationStatus.Idle)
    this.sendToRenderer(Channel.DictationRealtimeMode, { realtimeDictation: true })
    this.sendStatus(DictationStatus.Copied)
    this.hideAfter(SHOW_NOTICE_MS)
  }

  /** Unless it is shown anew until then. */
  hideAfter(delayMs: number): void {
    // The countdown starts over: two calls with 4000, one second apart, hide the window five
    // seconds after the first.
    clearTimeout(this.hiding)
    this.hiding = setTimeout(() => void this.hide(), delayMs)
  }

  async hide({ animate = true, destroy = false } = {}): Promise<void> {
    clearTimeout(this.hiding)
    const window = this.liveWindow()
    if (!window) return
    OBS_LOGGER.info({ event: 'dictation.window.hide', message: 'Hiding window', context: { animate, destroy } })
    window.hide()
    // A running recording stays marked, so stopRecording() still works once the window is hidden.
    this.state.isVisible = false
    if (destroy) this.destroy()
  }

  destroy(): void {
    clearTimeout(this.hiding)
    const window = this.liveWindow()
    if (!window) return
    OBS_LOGGER.info({ event: 'dictation.window.destroy', message: 'Destroying window' })
    window.destroy()
    this.window = undefined
    // Also forgets position, size and recording, which the handler for a closed window leaves
    // alone.
    this.state = { ...NO_WINDOW }
  }

  /**
   * Showing without a position does nothing.
   */
  async toggle(show: boolean, position?: ScreenPoint): Promise<void> {
    if (!show) await this.hide()
    else if (position) await this.showAt(position)
  }

  startRecording(): void {
    // Not awaited, and a rejection ends in the empty catch, so the caller never learns of a
    // failure here.
    void observeOperation({
      event: 'dictation.window.recording.start',
      escape: true,
      handler: (collector) => {
        // A recording needs a visible window. Otherwise neither the page nor the callback hears of
        // it.
        if (!this.state.isVisible) return collector.end({ status: 'fail', message: 'Window not visible' })
        this.state.isRecording = true
        this.sendStatus(DictationStatus.Recording)
        this.sendToRenderer(Channel.DictationRecordingStart)
        this.callbacks.onRecordingStart?.()
        collector.end({ status: 'success', message: 'Recording started' })
      },
    }).catch(() => {})
  }

  stopRecording(): void {
    // A second call does nothing, so the end of a recording is told once.
    if (!this.state.isRecording) return
    OBS_LOGGER.info({ event: 'dictation.window.recording.stop', message: 'Recording stopped' })
    this.state.isRecording = false
    this.sendStatus(DictationStatus.Processing)
    this.sendToRenderer(Channel.DictationRecordingStop)
    this.callbacks.onRecordingStop?.()
  }

  showTranscription(text: string): void {
    // For a hidden window the callback is skipped as well, unlike in showError(), which calls it
    // either way.
    if (!this.state.isVisible) return
    const context = { textLength: text.length }
    OBS_LOGGER.info({ event: 'dictation.window.transcription', message: 'Showing transcription', context })
    this.sendToRenderer(Channel.DictationTranscription, { text })
    this.callbacks.onTranscriptionComplete?.(text)
  }

  showError(error: string): void {
    OBS_LOGGER.error({ event: 'dictation.window.error', message: 'Showing error', extra: { error } })
    if (this.state.isVisible) this.sendToRenderer(Channel.DictationError, { error })
    this.callbacks.onError?.(error)
  }

  showVolume(volume: number): void {
    if (this.state.isVisible) this.sendToRenderer(Channel.DictationVolume, { volume })
  }

  sendStatus(status: DictationStatus): void {
    // Without a window the status is dropped for the callback too.
    if (!this.window) return
    this.sendToRenderer(Channel.DictationStatusChange, { status })
    this.callbacks.onStateChange?.(status)
  }

  sendToRenderer<Name extends EventChannel>(channel: Name, ...payload: EventArguments<Name>): void {
    // The cast is needed because the compiler cannot match a generic channel and its payload to
    // one member of the union. Without a window the message is lost, not queued.
    this.window?.page.send(...([channel, ...payload] as unknown as AppEvent))
  }

  setRealtimeMode(realtimeDictation: boolean, position?: Partial<ScreenPoint>): void {
    this.takeMode(realtimeDictation)
    this.applyBoundsIfVisible(position)
  }

  isRealtimeMode(): boolean {
    return this.isRealtime
  }

  setWindowSize(size: Size): void {
    // Holds until a mode is taken next: showAt() and setRealtimeMode() put that mode's own size
    // back.
    this.windowSize = { ...size }
    this.state.size = { ...size }
    this.applyBoundsIfVisible()
  }

  getWindowSize(): Size {
    return { ...this.windowSize }
  }

  /** Whatever its name says, a hidden window takes its bounds too. */
  applyBoundsIfVisible(position: Partial<ScreenPoint> = {}): void {
    // A coordinate that was not given is left out: with { x: 10 } the bounds hold x, width and
    // height, but no y.
    this.liveWindow()?.setBounds({ ...position, ...this.windowSize })
  }

  /** Without it, clicks go through the window. */
  setDebugMode(enabled: boolean): void {
    this.hasDebugMode = enabled
    this.sendToRenderer(Channel.DictationDebugMode, { enabled })
    const message = enabled ? 'Debug mode enabled' : 'Debug mode disabled'
    OBS_LOGGER.info({ event: 'dictation.window.debug', message, context: { enabled } })
    const window = this.liveWindow()
    // Switched off, the window ignores the mouse with forwarding on. Switched on, both are
    // reversed.
    window?.setIgnoreMouseEvents(!enabled, { forward: !enabled })
    if (enabled) window?.setOpacity(1)
  }

  isDebugMode(): boolean {
    return this.hasDebugMode
  }

  /** Shows the window for three seconds. */
  async quickTest(position?: ScreenPoint): Promise<void> {
    // Comes before the debug mode is set, which changes mouse handling and opacity only on an
    // existing window.
    if (!this.liveWindow()) await this.initialize()
    const hadDebugMode = this.hasDebugMode
    this.setDebugMode(true)
    const { width, height } = this.windowSize
    // Without a position, half the current size is used: a window of 300 by 80 would go to 150,
    // 40. The size was read before showAt() takes the normal mode.
    await this.showAt(position ?? { x: Math.floor(width / 2), y: Math.floor(height / 2) })
    this.sendStatus(DictationStatus.Idle)
    // The caller does not wait for this. It is not the shared hiding timer, so showing the window
    // anew does not cancel it.
    void sleep(QUICK_TEST_MS).then(async () => {
      await this.hide()
      // Debug mode stays on if it was on before the test.
      if (!hadDebugMode) this.setDebugMode(false)
    })
  }

  setCallbacks(callbacks: DictationWindowCallbacks): void {
    // Merges: hooks that are not passed stay, and one passed as undefined is removed.
    Object.assign(this.callbacks, callbacks)
  }

  getWindow(): DesktopWindow | undefined {
    return this.window
  }

  getWebContents(): Page | undefined {
    return this.window?.page
  }

  getState(): WindowState {
    // A shallow copy is enough, because position and size are replaced as whole objects, not
    // changed in place.
    return { ...this.state }
  }

  isCreated = () => this.state.isCreated
  isVisible = () => this.state.isVisible
  isRecording = () => this.state.isRecording

  getDebugInfo() {
    const callbacks = Object.entries(this.callbacks).flatMap(([name, hook]) => (hook ? [name] : []))
    return { state: this.getState(), windowSize: this.getWindowSize(), debugMode: this.hasDebugMode, callbacks }
  }

  private liveWindow(): DesktopWindow | undefined {
    // Undefined before creation, after closing, and for a window that is destroyed but still
    // referenced.
    return this.state.isCreated && !this.window?.isDestroyed() ? this.window : undefined
  }

  private place(window: DesktopWindow, bounds: ScreenPoint & Size, activate = false): void {
    // A hide that is still pending from an earlier showing would otherwise take this one away.
    clearTimeout(this.hiding)
    // Set before showing, so that the window does not appear at its old place first.
    window.setBounds(bounds)
    window.setAlwaysOnTop(true)
    if (activate) window.show()
    else window.showInactive()
    Object.assign(this.state, { position: { x: bounds.x, y: bounds.y }, isVisible: true })
  }

  /**
   * Changes only what is remembered. The caller has to apply the size to the window.
   */
  private takeMode(isRealtime: boolean): void {
    this.isRealtime = isRealtime
    this.windowSize = getDictationWindowSize(isRealtime)
    this.state.size = { ...this.windowSize }
  }

  private create(): Promise<boolean> {
    return observeOperation({
      event: 'dictation.window.initialize',
      handler: async (collector) => {
        // Declared outside the try so that a half-opened window can be destroyed. It is still
        // undefined if creating it threw.
        let window: DesktopWindow | undefined
        try {
          window = createChildWindow(Windows.DictationWindow)
          await openPage(window)
          // Only after the page is ready, so that other methods do not get a window that is still
          // loading.
          this.adopt(window)
          collector.end({ status: 'success', message: 'Window initialized' })
          return true
        } catch (error) {
          window?.destroy()
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Window initialization failed', extra })
          return false
        }
      },
    })
  }

  private adopt(window: DesktopWindow): void {
    this.window = window
    setWindowReference(Windows.DictationWindow, window)
    Object.assign(this.state, { isCreated: true, size: this.getWindowSize() })
    window.once('closed', () => {
      OBS_LOGGER.info({ event: 'dictation.window.closed', message: 'Window closed' })
      // A late event of an earlier window must not clear its successor.
      if (this.window !== window) return
      this.window = undefined
      Object.assign(this.state, { isCreated: false, isVisible: false })
    })
  }
}

/** Resolves when the page can be shown, and rejects when the window closes before that. */
async function openPage(window: DesktopWindow): Promise<void> {
  // The listeners are attached before loading starts, or an early event could be missed. The first
  // event settles the promise, so closing after it was ready changes nothing.
  const isReady = new Promise<void>((resolve, reject) => {
    window.once('ready-to-show', () => resolve())
    window.once('closed', () => reject(new Error('The window has closed')))
  })
  // A failed load or an early close rejects at once, and create() then destroys the window.
  await Promise.all([loadChildWindowEntry(window, Windows.DictationWindow), isReady])
}

function logPostShowVerification(window: DesktopWindow): void {
  // The window may have gone in the time between showing and this check.
  if (window.isDestroyed()) return
  const bounds = window.getBounds()
  const allDisplays = displays.getAllDisplays()
  const context = {
    isVisible: window.isVisible(),
    bounds,
    isAlwaysOnTop: window.isAlwaysOnTop(),
    isFocused: window.isFocused(),
    isMinimized: window.isMinimized(),
    displayCount: allDisplays.length,
    primaryDisplayBounds: displays.getPrimaryDisplay().bounds,
    windowOnDisplay: displayAt(bounds).bounds,
  }
  const extra = { allDisplayBounds: allDisplays.map(({ id, bounds }) => ({ id, bounds })) }
  OBS_LOGGER.debug({ event: 'dictation.window.verify', message: 'Post-show verification', context, extra })
}
