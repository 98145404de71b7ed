/*
 * Carries out the toggle and cancel shortcuts on the dictation manager and tells the windows how
 * it went. A toggle arrives as a key state, which together with the manager's status and a start
 * still under way decides between starting, stopping and ignoring. Triggers can overlap, because a
 * start is awaited while the next key event comes in; the shared "starting" object is how the
 * later event reaches the earlier start. Stopping asks for the text without typing it and sends it
 * on in the state change.
 */
import { configStore } from '@main/core/config-store'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { CANCELLED } from '@main/dictation/system/dictation'
import { DictationSystemManager } from '@main/dictation/system/dictation-system-manager'
import type { DictationStateChange } from '@shared/dictation/events'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'

export interface ShortcutTrigger {
  id: string
  /**
   * "release" ends a long press. "down" may become one, unless "up" follows. Every other state, and none, is a press.
   */
  state?: string
  /** Milliseconds since 1970. */
  timestamp: number
}

/** What the shortcuts do. Results show in the windows, never to the caller. */
export class ShortcutDefaultActions {
  /**
   * Once set it stays set, and findRefusal then turns down toggles and cancels for the life of
   * this object.
   */
  private isCleanedUp = false
  /** The start that a released key, or another tap, is to end as soon as it has succeeded. */
  private starting?: { isReleased: boolean }

  constructor(private readonly manager = DictationSystemManager.getInstance()) {}

  async handleDictationToggle({ state, timestamp }: ShortcutTrigger): Promise<void> {
    // Not checked for refusal, so listening ahead can be ended even if the feature was switched
    // off between "down" and "up".
    if (state === 'up') return this.manager.stopListeningAhead()
    if (state === 'down') return this.findRefusal() ? undefined : this.manager.listenAhead()
    await observeOperation({
      event: 'shortcut.default.toggle',
      context: { timestamp },
      handler: async (collector) => {
        const refusal = this.findRefusal()
        if (refusal) return collector.end(refusal)
        const status = this.manager.getStatus()
        collector.addContext({ currentStatus: status })
        const isHeld = state === 'longPress'
        // A busy manager may still take a start when it can let a new dictation follow the one in
        // hand.
        const canStart = !this.manager.isBusy() || this.manager.canFollow()
        // The order matters: a start under way is ended first, whatever the status says. A long
        // press starts, and its "release" lands here if the start is unfinished, or in the next
        // branch if dictation is running. With neither, "release" is ignored, since it must not
        // start anything.
        if (this.starting && !this.starting.isReleased) this.endStart(this.starting)
        else if (status === 'dictating') await this.stopDictation()
        else if (state !== 'release' && canStart) await this.startDictation({ isHeld })
        else return collector.end({ status: 'cancel', message: 'Toggle ignored for current status' })
        collector.end({ status: 'success', message: 'Toggle handled' })
      },
    })
  }

  handleDictationCancel({ timestamp }: ShortcutTrigger): Promise<void> {
    return observeOperation({
      event: 'shortcut.default.cancel',
      context: { timestamp },
      handler: async (collector) => {
        const refusal = this.findRefusal()
        if (refusal) return collector.end(refusal)
        // With only a rewriting left, cancelling gives up the rewriting and keeps the dictated
        // text. When the manager is busy as well, the dictation itself is cancelled further down.
        if (this.manager.isRewriting() && !this.manager.isBusy()) {
          this.manager.endRewriting()
          return collector.end({ status: 'success', message: 'Text is typed as it was spoken' })
        }
        if (!['loading', 'dictating', 'processing'].includes(this.manager.getStatus())) {
          return collector.end({ status: 'cancel', message: 'Cancel ignored for current status' })
        }
        // A dictation that follows another is cancelled on its own; the current one is cancelled
        // only when there was none.
        if (!this.manager.cancelFollowing()) await this.manager.cancel()
        this.notifyRenderer('dictation-cancelled', { type: 'cancelled', timestamp })
        collector.end({ status: 'success', message: 'Dictation canceled' })
      },
    })
  }

  async startDictation(options?: { isHeld: boolean }): Promise<void> {
    // A new object for each start, so that a release marks exactly the start it belongs to.
    const starting = { isReleased: false }
    this.starting = starting
    const { success, error } = await observeOperation({
      event: 'shortcut.default.dictation.start',
      handler: async (collector) => {
        const result = await this.manager.start({ ...options, mayFollow: true })
        if (result.success) collector.end({ status: 'success', message: 'Dictation started' })
        else collector.end({ status: 'fail', message: 'Dictation start failed', extra: { error: result.error } })
        // The result is returned after a failure too, as the code below needs its error; a
        // rejection is brought into the same shape.
        return result
      },
    }).catch((failure) => ({ success: false, error: tryGetErrorMessage(failure) }))
    // A later start may have put its own object here, and clearing that would lose its release.
    if (this.starting === starting) this.starting = undefined
    // Whoever cancelled it has told of that.
    if (error === CANCELLED) return
    if (!success) this.notifyRenderer('dictation-start-failed', { type: 'start-failed', state: { error } })
    else if (starting.isReleased) await this.stopDictation()
  }

  /** Leaves the text to the main window, which may have it rewritten before it is typed. */
  async stopDictation(): Promise<void> {
    const { success, text, error, fallbackToClipboard, dictationId } = await observeOperation({
      event: 'shortcut.default.dictation.stop',
      handler: async (collector) => {
        const result = await this.manager.stop({ inputText: false })
        if (result.success) collector.end({ status: 'success', message: 'Dictation stopped' })
        else collector.end({ status: 'fail', message: 'Dictation stop failed', extra: { error: result.error } })
        return result
      },
    })
    // Sent after a failed stop as well, then with the manager's own status instead of "idle".
    // Whether the window has to type is decided by the dictation's id, not by whether there is
    // text.
    this.notifyRenderer('dictation-stopped', {
      type: 'stopped',
      state: {
        isDictating: false,
        isProcessing: false,
        status: success ? 'idle' : this.manager.getStatus(),
        transcribeText: text,
        error,
        fallbackToClipboard,
        requiresTextInput: dictationId !== undefined,
        dictationId,
        timestamp: Date.now(),
      },
    })
  }

  /**
   * Only the change reaches the windows; the event name is for the log.
   */
  notifyRenderer(event: string, change: DictationStateChange): void {
    syncDispatchAction.dispatch(Channel.DictationStateChanged, change)
    OBS_LOGGER.debug({ event: 'shortcut.default.notify-renderer', message: 'Renderer notified', context: { event } })
  }

  cleanup(): void {
    this.isCleanedUp = true
    OBS_LOGGER.debug({ event: 'shortcut.default.cleanup', message: 'Cleaned up' })
  }

  /**
   * Stops the hearing at once, while the stop itself waits until startDictation has succeeded.
   */
  private endStart(starting: { isReleased: boolean }): void {
    starting.isReleased = true
    this.manager.stopHearing()
  }

  /**
   * A cleaned-up object counts as a failure, a feature that is switched off only as a cancel.
   */
  private findRefusal(): { status: 'fail' | 'cancel'; message: string } | undefined {
    if (this.isCleanedUp) return { status: 'fail', message: 'Actions already cleaned up' }
    if (configStore.isFeatureEnabled('dictation')) return undefined
    return { status: 'cancel', message: 'Dictation feature disabled' }
  }
}
