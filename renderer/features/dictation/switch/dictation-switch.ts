import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { checkHaveDownloadedModel } from '@renderer/services/use-check-model'
import {
  getDictationWindowOptions,
  getToggleState,
  sendHabits,
  useDictationConfigStore,
} from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import { sendWarning } from '@renderer/utils/notification'
import { ShortcutActionId } from '@shared/dictation/keys'
import { DictationState } from '@shared/dictation/state'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RunningStatus } from '@shared/types/enums'
import { chooseDownloadedModel } from '../options/choose-downloaded-model'

const config = () => useDictationConfigStore.getState()
const runtime = () => useDictationRuntimeStore.getState().actions

export type SwitchOutcome =
  | { type: 'done' }
  /** Something is missing, and the user knows. */
  | { type: 'cancelled' }
  /** For a person to read; may be a translation key. */
  | { type: 'failed'; reason: string }

/** Only macOS asks its user whether a program may type. */
async function mayType(): Promise<boolean> {
  if (!CONFIG.isMac) return true
  const isGranted = await ipcAction.cli.checkAccessibilityPermission().catch(() => true)
  if (isGranted) return true
  const { accessibilityRequired: title, accessibilityRequiredHint: hint } = I18nKey.dictation.status
  sendWarning(hint, { title })
  ipcAction.cli.openAccessibilitySettings().catch(() => {})
  return false
}

/** The engine waits for the key. What was changed since it got its settings is still to be applied. */
function markReady(sentVersion: number): void {
  if (config().system.configVersion === sentVersion) {
    config().actions.applyPendingConfig()
    runtime().markApplied(sentVersion)
  } else runtime().markPending()
  runtime().clearError()
  // A dictation that was under way goes on with the new engine.
  if (useDictationRuntimeStore.getState().status !== RunningStatus.Running) runtime().setStatus(RunningStatus.Paused)
}

/** Makes the window and binds the key. Throws the reason when either can't be. */
async function prepare(binding: Promise<boolean>): Promise<void> {
  runtime().setEngineStarting(true)
  try {
    // A Wayland desktop asks about the keys first. Whoever refuses them is asked nothing else.
    const consent = await ipcAction.shortcut.getDesktopConsent()
    if (consent && consent.way !== 'none' && !(await binding)) throw new Error(I18nKey.dictation.errors.keysRefused)
    await sendHabits()
    const { configVersion } = config().system
    await ipcAction.dictationSystem.createDictationWindow(getDictationWindowOptions())
    if (!(await binding)) throw new Error(I18nKey.dictation.errors.keyRefused)
    markReady(configVersion)
  } finally {
    runtime().setEngineStarting(false)
  }
}

function explain(failure: unknown): string {
  const message = tryGetErrorMessage(failure)
  return extractI18nKeyFromMessage(message) ?? message
}

async function switchOff(): Promise<void> {
  await config().actions.setEnabled(false)
  runtime().clearError()
  runtime().clearPending()
  runtime().setStatus(RunningStatus.Closed)
}

/** What can't be switched on goes off again. */
export function switchDictation(enabled: boolean): Promise<SwitchOutcome> {
  return observeOperation<SwitchOutcome>({
    event: 'dictation.toggle',
    context: { enabled, model: config().general.model },
    handler: async (operation) => {
      if (enabled && !((await mayType()) && (await checkHaveDownloadedModel()))) {
        operation.end({ status: 'cancel', message: 'Dictation enable cancelled' })
        return { type: 'cancelled' }
      }
      runtime().setDictationUiState(DictationState.CLOSING)
      try {
        if (enabled) {
          chooseDownloadedModel()
          await prepare(config().actions.setEnabled(true))
        } else await switchOff()
        operation.end({ status: 'success', message: `Dictation ${enabled ? 'enabled' : 'disabled'}` })
        return { type: 'done' }
      } catch (failure) {
        const reason = explain(failure)
        operation.end({ status: 'fail', message: 'Failed to toggle dictation', extra: { error: reason } })
        await switchOff()
        return { type: 'failed', reason }
      }
    },
  })
}

const bindKey = (enabled = config().system.isEnabled) =>
  useShortcutStore
    .getState()
    .actions.updateShortcut(ShortcutActionId.DICTATION_TOGGLE, { ...getToggleState(), enabled })

/** Brings changed settings into effect, and tries again after an error. */
export function restartDictation(): Promise<SwitchOutcome> {
  return observeOperation<SwitchOutcome>({
    event: 'dictation.restart',
    handler: async (operation) => {
      // The key finds nothing for a moment, and that is no failure.
      runtime().setEngineStarting(true)
      try {
        chooseDownloadedModel()
        const isRunning = await ipcAction.dictationSystem.isInitialized()
        if (isRunning && !(await ipcAction.dictationSystem.restart(getDictationWindowOptions()))) {
          throw new Error(I18nKey.notification.dictation.failed)
        }
        await prepare(bindKey())
        operation.end({ status: 'success', message: 'Dictation restarted successfully' })
        return { type: 'done' }
      } catch (failure) {
        const reason = explain(failure)
        operation.end({ status: 'fail', message: 'Dictation restart failed', extra: { error: reason } })
        return { type: 'failed', reason }
      } finally {
        runtime().setEngineStarting(false)
      }
    },
  })
}

/**
 * When the page starts. What the user has switched on stays on, even when something is missing today: the settings then
 * show what, and offer to try again.
 */
export async function startStoredDictation(): Promise<void> {
  const { dictation: isReleased } = await ipcAction.feature.getFeatureFlags()
  const isEnabled = isReleased && config().system.isEnabled
  const binding = useShortcutStore.getState().actions.initialize({ ...getToggleState(), enabled: isEnabled })
  if (!isEnabled) return
  try {
    chooseDownloadedModel()
    await prepare(binding)
  } catch (failure) {
    runtime().setError(explain(failure))
  }
}
