/*
 * Holds the user's general settings in a persisted zustand store and offers the actions that
 * change them. Model and folder actions come from their own modules and work on the same state
 * through a shared `get` and `set`. Loading the module restores and repairs the saved record;
 * `init` then brings folders, limit and settings in line with the main process. Components read
 * through the hooks at the end.
 */
import { initConfig } from '@renderer/config/config'
import { clampRealtimeAppVideoFrameRate, DUAL_AUDIO_CAPTURE_RISK_NOTICE_VERSION } from '@renderer/config/recording'
import { ipcAction } from '@renderer/ipc/action'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import { type Language, TranscriptionDisplayMode } from '@shared/types/enums'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import {
  type ConfigAccess,
  type ConfigData,
  defaultConfigData,
  repairSavedConfig,
  savedConfigChecks,
} from './config/config-data'
import { folderActions, initFolders } from './config/folder-actions'
import { modelActions } from './config/model-actions'
import { savedAs } from './persistence'

const { TranscriptAndVideo, TranscriptOnly } = TranscriptionDisplayMode

function configActions(access: ConfigAccess) {
  const { get, set } = access
  // Builds a setter whose value type follows from the field name. It stores the value unchecked,
  // so a field that needs a limit or a call to the main process has an action of its own below.
  const setterOf =
    <Field extends keyof ConfigData>(field: Field) =>
    (value: ConfigData[Field]) =>
      set({ [field]: value })

  return {
    ...modelActions(access),
    ...folderActions(access),
    setSherpaModel: setterOf('sherpaModel'),
    setSherpaOnnxModel: setterOf('sherpaOnnxModel'),
    setWhisperGPUEngine: setterOf('whisperGPUEngine'),
    setUseOnnxEngine: setterOf('useOnnxEngine'),
    setIsFirstTimeOpenV2: setterOf('isFirstTimeOpenV2'),
    setRecordingFrameRate: setterOf('recordingFrameRate'),
    setAudioArchivePreset: setterOf('audioArchivePreset'),
    setRealtimeAppSaveMode: setterOf('realtimeAppSaveMode'),
    setLastDetectedDisplayFrameRate: setterOf('lastDetectedDisplayFrameRate'),
    setReduceSpeakerEcho: setterOf('reduceSpeakerEcho'),

    setRealtimeAppVideoFrameRate: (rate: number) =>
      set({ realtimeAppVideoFrameRate: clampRealtimeAppVideoFrameRate(rate) }),

    // Stores the version of the notice rather than a flag, so an acknowledgement can be told apart
    // from one of another version.
    acknowledgeDualAudioCaptureRiskNotice: () =>
      set({ dualAudioCaptureRiskNoticeAckVersion: DUAL_AUDIO_CAPTURE_RISK_NOTICE_VERSION }),

    // Without a mode, TranscriptOnly becomes TranscriptAndVideo and any other value becomes
    // TranscriptOnly. A given mode is set as it is.
    toggleTranscriptionDisplayMode(mode?: TranscriptionDisplayMode): void {
      const other = get().transcriptionDisplayMode === TranscriptOnly ? TranscriptAndVideo : TranscriptOnly
      set({ transcriptionDisplayMode: mode ?? other })
    },

    /** Switches the menus and, through the main process, the other windows. This one needs `changeAppLanguage`. */
    setLanguage(language: Language): void {
      set({ language })
      // The language is already stored, so a failure to update the menus is ignored and does not
      // undo the choice.
      ipcAction.app.updateMenuLanguage(language).catch(() => {})
    },

    async setTrayEnabled(trayEnabled: boolean): Promise<void> {
      // Stored after the main process has agreed: if the call rejects, the state keeps its old
      // value and the caller gets the error.
      await ipcAction.feature.setTrayEnabled(trayEnabled)
      set({ trayEnabled })
    },

    /** Only the main window runs this, once, before its texts load. */
    async init(): Promise<void> {
      const config = await initConfig()
      // A new user is greeted in the language of the desktop.
      if (localStorage.getItem(STORAGE_KEY) === null) {
        // The missing record marks a new user, so this check must come before the first `set` in
        // here, which writes one. The language is worked out again because the store started from
        // the browser's language, not the system locale.
        const { whisperLanguage } = defaultConfigData(config.systemLocale)
        set({ language: normalizeSupportedLanguage(config.systemLocale), whisperLanguage })
      }
      await initFolders(access, config)
      // Follows the folders, and reads the limit from the store, so a restored value reaches the
      // main process rather than the default.
      await ipcAction.transcriptionLimiter.setSharedLimit(get().defaultBatchConcurrentLimit)
      // Settings reported by the main process win over restored values of the same name, such as
      // `trayEnabled`.
      set(config.settings)
    },
  }
}

const STORAGE_KEY = 'config-storage'

export interface ConfigStore extends ConfigData {
  /**
   * Derived from the function, so a new action needs no second declaration.
   */
  actions: ReturnType<typeof configActions>
}

/** The user's general settings. Each window reads the saved record when it loads; running windows don't share changes. */
export const useConfigStore = create<ConfigStore>()(
  persist(
    (set, get): ConfigStore => ({
      ...defaultConfigData(globalThis.navigator?.language),
      actions: configActions({ get, set: (change) => void set(change) }),
    }),
    savedAs<ConfigStore>(STORAGE_KEY, {
      transient: ['isModelFolderMissing', 'unfinishedDownloads'],
      checks: savedConfigChecks,
      repair: repairSavedConfig,
    }),
  ),
)

/**
 * Has no selector, so a component using it renders again on every change of the store.
 */
export const useConfigDataSelector = () => useConfigStore()
/**
 * Selects the actions alone, so changes to settings don't render the component again.
 */
export const useConfigActionsSelector = () => useConfigStore((store) => store.actions)
/** @public */
export const useTranscriptionDisplayModeSelector = () => useConfigStore((store) => store.transcriptionDisplayMode)
/** @public */
export const useIsDisplayVideoSelector = () =>
  useConfigStore((store) => store.transcriptionDisplayMode === TranscriptAndVideo)
