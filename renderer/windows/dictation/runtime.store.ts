import { ipcAction } from '@renderer/ipc/action'
import { DictationState } from '@shared/dictation/state'
import type { RealtimeData } from '@shared/live/stream-group'
import { RunningStatus } from '@shared/types/enums'
import { joinTexts } from '@shared/utils/join-texts'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

interface DictationRuntimeData {
  status: RunningStatus
  /** What the pill or the bar shows. */
  dictationUiState: DictationState
  isWindowClosing: boolean
  /** Of the microphone, from 0 to 100. */
  volume: number
  /** All that is there to stay. */
  transcribeText: string
  /** In their order of arrival, with at most one preview among them. */
  transcribes: RealtimeData[]
  /** May hold a translation key. */
  errorMessage?: string
  /** Counts the times that the window was shown for a dictation. */
  dictationNumber: number
}

const NOTHING_HEARD = { transcribeText: '', transcribes: [] }

const AT_START: DictationRuntimeData = {
  ...NOTHING_HEARD,
  status: RunningStatus.Closed,
  dictationUiState: DictationState.INITIALIZING,
  isWindowClosing: false,
  volume: 0,
  dictationNumber: 0,
}

/** A longer or shorter wording of the last final text takes its place. */
function mergeRecord(records: RealtimeData[], record: RealtimeData): RealtimeData[] {
  const final = records.filter(({ isNew }) => isNew)
  const last = final.at(-1)?.text
  const isRevision =
    record.isNew && last !== undefined && (record.text.startsWith(last) || last.startsWith(record.text))
  return [...(isRevision ? final.slice(0, -1) : final), record]
}

export const useDictationRuntimeStore = create<DictationRuntimeData & { isDebugMode: boolean }>()(() => ({
  ...AT_START,
  isDebugMode: false,
}))
const { setState: set, getState: get } = useDictationRuntimeStore

const actions = {
  /** Nothing of the last dictation is left on the screen. */
  beginDictation: () =>
    set({
      ...AT_START,
      errorMessage: undefined,
      dictationUiState: DictationState.LOADING,
      dictationNumber: get().dictationNumber + 1,
    }),
  setStatus: (status: RunningStatus) => set({ status }),
  setDictationUiState: (dictationUiState: DictationState) => set({ dictationUiState }),
  setWindowClosing: (isWindowClosing: boolean) => set({ isWindowClosing }),
  setDebugMode: (isDebugMode: boolean) => set({ isDebugMode }),
  setVolume: (volume: number) => set({ volume: Math.min(100, Math.max(0, volume)) }),
  setError: (errorMessage: string) => set({ errorMessage, status: RunningStatus.Error }),
  clearError: () => set({ errorMessage: undefined }),
  resetTranscribe: () => set(NOTHING_HEARD),
  handleRealtimePayload(record?: RealtimeData | null) {
    if (!record?.text) return
    const transcribes = mergeRecord(get().transcribes, record)
    const texts = transcribes.filter(({ isNew }) => isNew).map(({ text }) => text)
    set({ transcribes, transcribeText: texts.reduce(joinTexts, '') })
  },
  async cancelDictation() {
    set({ dictationUiState: DictationState.CLOSING })
    await ipcAction.dictationSystem.cancel()
  },
}

export const useDictationRuntimeData = (): DictationRuntimeData =>
  useDictationRuntimeStore(useShallow(({ isDebugMode, ...data }) => data))
export const useDictationRuntimeActions = () => actions
