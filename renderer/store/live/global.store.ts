import { useConfigStore } from '@renderer/store/config.store'
import { savedAs } from '@renderer/store/persistence'
import { windowStoreSync } from '@renderer/store/sync/window-store-sync'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { RunningStatus } from '@shared/types/enums'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { migrateLegacyRealtimeModelState, realtimeConfigScopes, switchRealtimeModel } from './config-scopes'
import {
  contentActions,
  type LiveContent,
  type LiveRunningInfo,
  noContent,
  notRunning,
  useCalmData,
} from './live-fields'

interface GlobalRealtimeUi {
  /** The least size of the floating window's text, in pixels. */
  fontSize: number
  /** The floating window follows new text. */
  isAutoScroll: boolean
  isEnableTranslation: boolean
}

interface GlobalRealtimeData extends LiveContent {
  /** A session is on, and its floating window with it. */
  isWindowOpened: boolean
  /** As the main process tells it. */
  sessionStatus: RunningStatus
  runningInfo: LiveRunningInfo
  ui: GlobalRealtimeUi
  /** The floating window's own choice. */
  isAlwaysOnTop: boolean
  model: string
  /** The model runs on the ML engine, not on whisper. */
  isAsrModel: boolean
}

/** Nothing that is heard goes to a service before the user has asked for it. */
const defaultUi: GlobalRealtimeUi = {
  fontSize: 14,
  isAutoScroll: true,
  isEnableTranslation: false,
}

/** An earlier release saved fewer fields. */
function repairUi(saved: unknown): GlobalRealtimeUi {
  const known = isRecord(saved) ? saved : {}
  const fields = Object.entries(defaultUi).map(([field, fallback]) => {
    return [field, typeof known[field] === typeof fallback ? known[field] : fallback]
  })
  return Object.fromEntries(fields)
}

const noSession = {
  ...noContent,
  runningInfo: notRunning,
  sessionStatus: RunningStatus.Closed,
} satisfies Partial<GlobalRealtimeData>

interface ModelChoices {
  defaultTranscribeModel?: string
  whisperModel: string
  downloadedSherpaOnnxModels?: readonly string[]
}

/** The model for transcriptions, if it can listen live; else whisper's. */
export function resolveGlobalRealtimeDefaultModel(choices: ModelChoices): { model: string; isAsrModel: boolean } {
  const { defaultTranscribeModel: model, whisperModel, downloadedSherpaOnnxModels = [] } = choices
  const isStreaming = !!model && isSherpaOnnxModel(model) && downloadedSherpaOnnxModels.includes(model)
  if (model && (isMlEngineAsrModel(model) || isStreaming)) return { model, isAsrModel: true }
  return { model: model && isWhisperModel(model) ? model : whisperModel, isAsrModel: false }
}

/** Apart from the record that both windows save: the main window's copy would undo the choice. */
const PIN_KEY = 'global-realtime-always-on-top'

type Change = Partial<GlobalRealtimeData> | ((data: GlobalRealtimeData) => Partial<GlobalRealtimeData>)

function globalActions(set: (change: Change) => void) {
  const setRunningInfo = (change: Partial<LiveRunningInfo>) =>
    set(({ runningInfo }) => ({ runningInfo: { ...runningInfo, ...change } }))

  return {
    ...contentActions(set as Parameters<typeof contentActions>[0]),
    setSessionStatus: (sessionStatus: RunningStatus) => set({ sessionStatus }),
    setRunningInfo,
    setRecordingTime: (recordingTime: string, recordingTimeN: number) =>
      setRunningInfo({ recordingTime, recordingTimeN }),
    setAlwaysOnTop(isAlwaysOnTop: boolean): void {
      set({ isAlwaysOnTop })
      localStorage.setItem(PIN_KEY, String(isAlwaysOnTop))
    },
    setUI: (change: Partial<GlobalRealtimeUi>) => set(({ ui }) => ({ ui: { ...ui, ...change } })),
    /** Its engine's settings follow. */
    setModel: (model: string) =>
      switchRealtimeModel(
        model,
        (chosen, isAsrModel) => set({ model: chosen, isAsrModel }),
        realtimeConfigScopes.global.store.getState().actions,
      ),
    /** Forgets the last session, its text and its result. */
    resetRuntimeState: () => set(noSession),
    /** The session is live. */
    startRunning: () => set({ isWindowOpened: true }),
    /** The session is over. Its result stays on the screen. */
    closeWindow: () =>
      set(({ runningInfo }) => ({
        isWindowOpened: false,
        sessionStatus: RunningStatus.Closed,
        runningInfo: { ...runningInfo, status: RunningStatus.Closed, isStarting: false, isStopping: false, volume: 0 },
      })),
  }
}

type GlobalRealtimeStore = GlobalRealtimeData & { actions: ReturnType<typeof globalActions> }

/**
 * Live transcription of everything that the computer plays. The main window drives it, and its floating window follows:
 * the settings through this store, the text as the main process tells it.
 */
export const useGlobalRealtimeStore = create<GlobalRealtimeStore>()(
  persist(
    windowStoreSync<GlobalRealtimeStore>({
      storeName: 'global-realtime',
      syncFields: ['isWindowOpened', 'ui', 'model', 'isAsrModel'],
      debounceMs: 50,
      deepCompare: true,
    })((set) => ({
      ...noSession,
      isWindowOpened: false,
      ui: defaultUi,
      isAlwaysOnTop: globalThis.localStorage?.getItem(PIN_KEY) !== 'false',
      ...resolveGlobalRealtimeDefaultModel(useConfigStore.getState()),
      actions: globalActions(set),
    })),
    savedAs<GlobalRealtimeStore>('global-realtime-storage', {
      transient: [
        'isAlwaysOnTop',
        'isWindowOpened',
        'sessionStatus',
        'runningInfo',
        'transcribes',
        'translationMap',
        'pendingTranslationIds',
      ],
      repair: ({ ui, ...saved }) => ({ ...migrateLegacyRealtimeModelState(saved), ui: repairUi(ui) }),
    }),
  ),
)

export const useGlobalRealtimeData = () => useCalmData(useGlobalRealtimeStore)
export const useGlobalRealtimeActions = () => useGlobalRealtimeStore((store) => store.actions)
