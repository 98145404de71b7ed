import { ipcAction } from '@renderer/ipc/action'
import { loadDictationPrompts } from '@renderer/store/ai/default-prompts'
import type { DictationPrompt } from '@shared/ai/records'
import type { WindowInfo } from '@shared/dictation/helper-protocol'
import { DictationState } from '@shared/dictation/state'
import type { DictationEngineType, EngineMemoryMode } from '@shared/dictation/system'
import type { RealtimeData } from '@shared/live/stream-group'
import { RunningStatus } from '@shared/types/enums'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { convertTranscribesToText, mergeSegment } from './segments'

interface AudioFormat {
  sampleRate: number
  channels: number
  bitsPerSample: number
}

interface DictationRuntimeData {
  /** Switched on and at rest counts as paused. */
  status: RunningStatus
  dictationUiState: DictationState
  isWindowOpened: boolean
  isWindowClosing: boolean
  engineType?: DictationEngineType
  isEngineReady: boolean
  engineStarting: boolean
  isRestarting: boolean
  engineState: { isLoaded: boolean; isLoading: boolean; loadError?: string }
  memoryMode: EngineMemoryMode
  audioFormat?: AudioFormat
  isMicrophoneActive: boolean
  queuedChunks: number
  startTime?: Date
  sessionStartTime?: Date
  sessionEndTime?: Date
  runId?: string
  /** Where the text goes. */
  focusedWindow?: WindowInfo
  selectedText?: string
  transcribeText: string
  transcribes: RealtimeData[]
  /** May be a translation key. */
  errorMessage?: string
  retryCount: number
  isRetrying: boolean
  /** Changed settings wait for the engine to start anew. */
  pending: boolean
  appliedConfigVersion: number
  aiPrompts: DictationPrompt[]
  processingFailed: boolean
  failedText?: string
  failureReason?: string
  pendingInitialResume: boolean
  /** Speech has ended, and its text has not arrived yet. */
  isProcessing: boolean
}

const initial: DictationRuntimeData = {
  status: RunningStatus.Closed,
  dictationUiState: DictationState.INITIALIZING,
  isWindowOpened: false,
  isWindowClosing: false,
  isEngineReady: false,
  engineStarting: false,
  isRestarting: false,
  engineState: { isLoaded: false, isLoading: false },
  memoryMode: 'on_demand',
  isMicrophoneActive: false,
  queuedChunks: 0,
  transcribeText: '',
  transcribes: [],
  retryCount: 0,
  isRetrying: false,
  pending: false,
  appliedConfigVersion: 0,
  aiPrompts: [],
  processingFailed: false,
  pendingInitialResume: false,
  isProcessing: false,
}

const RUN_ID_LETTERS = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_-'

const makeRunId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(21)), (byte) => RUN_ID_LETTERS[byte & 63]).join('')

type Change = (change: Partial<DictationRuntimeData>) => void

function createActions(set: Change, get: () => DictationRuntimeData) {
  const setter =
    <Field extends keyof DictationRuntimeData>(field: Field) =>
    (value: DictationRuntimeData[Field]) =>
      set({ [field]: value })
  const setEngineState = (change: Partial<DictationRuntimeData['engineState']>) =>
    set({ engineState: { ...get().engineState, ...change } })

  return {
    setStatus: setter('status'),
    setDictationUiState: setter('dictationUiState'),
    setOpened: setter('isWindowOpened'),
    setWindowClosing: setter('isWindowClosing'),
    setProcessing: setter('isProcessing'),
    setEngineType: setter('engineType'),
    setEngineReady: setter('isEngineReady'),
    setEngineStarting: setter('engineStarting'),
    setRestarting: setter('isRestarting'),
    setEngineLoaded: (isLoaded: boolean) => setEngineState({ isLoaded }),
    setEngineLoading: (isLoading: boolean) => setEngineState({ isLoading }),
    setEngineLoadError: (loadError?: string) => setEngineState({ loadError }),
    setMemoryMode: setter('memoryMode'),
    setAudioFormat: setter('audioFormat'),
    setMicrophoneActive: setter('isMicrophoneActive'),
    setQueuedChunks: setter('queuedChunks'),

    /** Answers the id of the new run. */
    markStartTime(): string {
      const runId = makeRunId()
      set({ startTime: new Date(), runId })
      return runId
    },
    markSessionStartTime: () => set({ sessionStartTime: new Date(), sessionEndTime: undefined }),
    markSessionEndTime: () => set({ sessionEndTime: new Date() }),
    clearSessionTiming: () => set({ sessionStartTime: undefined, sessionEndTime: undefined }),
    clearRunContext: () =>
      set({ startTime: undefined, runId: undefined, focusedWindow: undefined, selectedText: undefined }),
    async recordFocusedWindowAndSelectedText() {
      const focusedWindow = await ipcAction.cli.getFocusedWindow()
      const selectedText = await ipcAction.cli.getSelectedText()
      set({ focusedWindow, selectedText })
      return { window: focusedWindow, selectedText }
    },

    handleRealtimePayload(data?: RealtimeData, { locale = 'en' }: { locale?: string } = {}): void {
      if (!data?.text) return
      const transcribes = mergeSegment(get().transcribes, data)
      const transcribeText = convertTranscribesToText(transcribes, locale)
      set({ transcribes, transcribeText, pendingInitialResume: false })
    },
    resetTranscribe: () => set({ transcribeText: '', transcribes: [] }),

    setError: (errorMessage: string) => set({ errorMessage, status: RunningStatus.Error }),
    clearError: () => set({ errorMessage: undefined }),
    incrementRetry: () => set({ retryCount: get().retryCount + 1 }),
    resetRetry: () => set({ retryCount: 0, isRetrying: false }),
    setRetrying: setter('isRetrying'),

    markPending: () => set({ pending: true }),
    clearPending: () => set({ pending: false }),
    markApplied: (appliedConfigVersion: number) => set({ appliedConfigVersion, pending: false }),

    setAiPrompts: setter('aiPrompts'),
    async loadAiPrompts(): Promise<void> {
      set({ aiPrompts: await loadDictationPrompts() })
    },

    getDictationData() {
      const { transcribeText: text, focusedWindow: window, selectedText } = get()
      return { text, window, selectedText }
    },
    setProcessingFailed: (processingFailed: boolean, failedText?: string, failureReason?: string) =>
      set({ processingFailed, ...(processingFailed && { failedText, failureReason }) }),
    clearProcessingFailure: () => set({ processingFailed: false, failedText: undefined, failureReason: undefined }),
    setInitialResumePending: setter('pendingInitialResume'),
    completeInitialResume: () => set({ pendingInitialResume: false }),

    canStart: () => [RunningStatus.Closed, RunningStatus.Error].includes(get().status),
    canPause: () => get().status === RunningStatus.Running,
    canResume: () => get().status === RunningStatus.Paused,
    canStop: () => get().status !== RunningStatus.Closed,
  }
}

type DictationRuntimeStore = DictationRuntimeData & { actions: ReturnType<typeof createActions> }

/** Dictation as the main window sees it. */
export const useDictationRuntimeStore = create<DictationRuntimeStore>()((set, get) => ({
  ...initial,
  actions: createActions(set, get),
}))

export const useDictationRuntimeData = () => useDictationRuntimeStore(useShallow(({ actions, ...data }) => data))
export const useDictationRuntimeSelector = useDictationRuntimeData
export const useDictationRuntimeActions = () => useDictationRuntimeStore((store) => store.actions)
/** @public */
export const useDictationRuntimeActionsSelector = useDictationRuntimeActions
