/*
 * Passes requests from pages on to the dictation manager, the window and the streaming sessions,
 * and puts the feature switch in front of those that start, steer or type a dictation. Switching
 * on checks the model and the computer first, then initializes the manager, and reports to the
 * engine lifecycle only if there was no window before. Switching off goes the other way: it
 * finishes a running dictation, reports, and destroys the window last. Configurations from pages
 * become system configurations in one place, where the defaults are filled in.
 */
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import type { Sender } from '@platform'
import type {
  DictationEngineType,
  DictationHabits,
  DictationSound,
  DictationStartResult,
  DictationStopResult,
  DictationSystemConfig,
  DictationWindowOptions,
} from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import type { ActionResult } from '@shared/types/ipc'
import { CliAction } from './cli/cli.action'
import { desktopAsks } from './cli/desktop-questions'
import { EngineLifecycleManager } from './engine/engine-lifecycle-manager'
import { DictationSystemManager } from './system/dictation-system-manager'
import { StreamingSessions } from './typing/streaming-sessions'
import { DictationWindowManager } from './window/dictation-window-manager'

const DISABLED = 'Dictation feature is disabled'

function isKnownDictationModel(engineType: DictationEngineType, model: string): boolean {
  // An empty name means that the page chose no model, as toSystemConfig fills in '' then. That is
  // no error here.
  if (!model) return true
  // Engines other than whisper may use a model from either of two lists.
  return engineType === 'whisper' ? isWhisperModel(model) : isSherpaOnnxModel(model) || isMlEngineAsrModel(model)
}

/** Dictation as pages reach it. */
export class DictationSystemAction {
  /**
   * The streaming sessions belong to the instance, so a second one would not know which session
   * names are taken.
   */
  static readonly shared = new DictationSystemAction()

  private readonly manager = DictationSystemManager.getInstance()
  private readonly window = DictationWindowManager.shared
  private readonly streaming = new StreamingSessions()

  getStatus = () => this.manager.getStatus()
  isInitialized = () => this.manager.isInitialized()
  getDebugInfo = () => this.manager.getDebugInfo()
  getEngineStatus = () => this.manager.getEngineStatus()
  setEngineMemoryMode = (mode: string) => this.manager.setEngineMemoryMode(mode)

  pushStreamingText = (sessionId: string, text: string) => this.streaming.push(sessionId, text)
  endStreamingInput = (sessionId: string) => this.streaming.end(sessionId)
  abortStreamingInput = (sessionId: string) => this.streaming.abort(sessionId)
  abortAllStreamingSessions = () => this.streaming.abortAll()

  /** False when dictation is off, the name is taken, or nothing can be typed. */
  async startStreamingInput(sessionId: string): Promise<boolean> {
    // The order matters: start comes last, so a refused request takes no session name.
    return this.isEnabled() && this.window.isCreated() && this.streaming.start(sessionId)
  }

  setHabits(habits: DictationHabits): void {
    this.manager.setHabits(habits)
    // Streaming sessions type without going through the manager, so they need the typing method as
    // well.
    this.streaming.typingMethod = habits.typingMethod
  }

  async initialize(config: DictationSystemConfig): Promise<boolean> {
    return this.isEnabled() && this.manager.initialize(config)
  }

  async start(): Promise<DictationStartResult> {
    // When the feature is off, start and stop answer with a failed result, while pause, resume and
    // cancel do nothing. None of them rejects for that reason.
    return this.isEnabled() ? this.manager.start() : { success: false, error: DISABLED }
  }

  async stop(options?: { inputText?: boolean }): Promise<DictationStopResult> {
    return this.isEnabled() ? this.manager.stop(options) : { success: false, error: DISABLED }
  }

  async pause(isWaitDictationDone: boolean): Promise<void> {
    if (this.isEnabled()) await this.manager.pause(isWaitDictationDone)
  }

  async resume(): Promise<void> {
    if (this.isEnabled()) await this.manager.resume()
  }

  async cancel(): Promise<void> {
    if (this.isEnabled()) await this.manager.cancel()
  }

  showRewriting(dictationId: number): void {
    this.manager.showRewriting(dictationId)
  }

  /** Types a text that `stop` left to be post-processed. */
  async inputProcessedText(
    text: string,
    dictationId?: number,
  ): Promise<ActionResult<{ success: boolean; fallbackToClipboard: boolean }>> {
    // Failures are answered as a value with a general message. The actual cause goes to the log
    // alone.
    const failed = { type: 'error', message: I18nKey.notification.dictation.failed } as const
    if (!this.isEnabled()) return failed
    try {
      // The await keeps a rejection inside this try. Without it, the page would get the rejection
      // instead of the failed result.
      return { type: 'success', value: await this.manager.inputProcessedText(text, dictationId) }
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'dictationsystemaction.input-processed-text.failed', extra })
      return failed
    }
  }

  sendSound(sound: DictationSound, sender: Sender): void {
    const { pcm } = sound
    // Copies the sound with its samples as a Uint8Array. A sound without pcm is passed on without
    // it.
    this.manager.takeSound({ ...sound, pcm: pcm && new Uint8Array(pcm) }, sender)
  }

  /** Without a configuration, with the present one. */
  restart(options?: DictationWindowOptions): Promise<boolean> {
    // Undefined has to stay undefined: toSystemConfig would turn it into a configuration of
    // defaults, and the present one would be lost.
    return this.manager.restart(options && toSystemConfig(options))
  }

  /** Switches dictation on. Rejects with the reason when this computer can't have it. */
  createDictationWindow(options: DictationWindowOptions = {}): Promise<void> {
    const config = toSystemConfig(options)
    const { engineType, modelLocation: model, realtimeDictation = false, engineMemoryMode } = config
    return observeOperation({
      event: 'dictation.window.create',
      context: { realtimeDictation, engineType, model, engineMemoryMode },
      handler: async (collector) => {
        try {
          // This and the next two checks come before anything is initialized, so a refusal leaves
          // the present state as it was. Whatever is thrown is recorded as a failure below and
          // then reaches the caller.
          if (!isKnownDictationModel(engineType, model)) {
            throw new Error(`Unknown dictation model for ${engineType}: ${model}`)
          }
          // The obstacle is itself the message that the caller gets.
          const obstacle = CliAction.shared.findObstacle()
          if (obstacle) throw new Error(obstacle)
          // Accessibility is checked only on desktops that ask for it, as the left side decides
          // first.
          if (desktopAsks() && !(await CliAction.shared.checkAccessibility())) {
            throw new Error(I18nKey.dictation.errors.typingRefused)
          }
          // Read before initialize, so that it tells of the time before this call. A second call
          // with other options then does not report 'dictation_enabled' again.
          const wasCreated = this.window.isCreated()
          if (!(await this.manager.initialize(config))) throw new Error(I18nKey.notification.dictation.failed)
          this.window.setRealtimeMode(realtimeDictation)
          if (!wasCreated) await EngineLifecycleManager.shared.handleEvent('dictation_enabled')
          collector.end({ status: 'success', message: 'Dictation window created and lifecycle event triggered' })
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Failed to create dictation window', extra })
          throw error
        }
      },
    })
  }

  /** Switches dictation off, also in the middle of one, which is typed. */
  closeDictationWindow(): Promise<void> {
    return observeOperation({
      event: 'dictation.window.close',
      context: { windowCreated: this.window.isCreated() },
      handler: async (collector) => {
        // Without a window there is nothing to undo, and no 'dictation_disabled' goes out for a
        // dictation that was not on.
        if (!this.window.isCreated()) {
          return collector.end({ status: 'cancel', message: 'Dictation window not created, skip close' })
        }
        // Comes before the event and the destroy, so that the text is finished while the window
        // still exists. A text still being rewritten counts as unfinished too.
        if (this.manager.isBusy() || this.manager.isRewriting()) await this.manager.finish()
        await EngineLifecycleManager.shared.handleEvent('dictation_disabled')
        this.window.destroy()
        collector.end({ status: 'success', message: 'Dictation window closed and lifecycle event triggered' })
      },
    })
  }

  private isEnabled(): boolean {
    if (configStore.isFeatureEnabled('dictation')) return true
    OBS_LOGGER.debug({ event: 'dictationsystemaction.dictation-feature-disabled', message: DISABLED })
    return false
  }
}

function toSystemConfig({ model = '', ...options }: DictationWindowOptions): DictationSystemConfig {
  // Options come after the defaults and win over them, and modelLocation comes from model alone. {
  // model: 'Tiny' } gives the whisper engine, 'on_demand' and modelLocation 'Tiny'.
  return { engineType: 'whisper', engineMemoryMode: 'on_demand', ...options, modelLocation: model }
}
