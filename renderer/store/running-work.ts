import { PERFORMANCE_BENCHMARK_MODELS } from '@shared/benchmark/runs'
import { I18nKey } from '@shared/i18n/keys'
import { isLinkTranscriptionTaskRunning } from '@shared/link/task'
import type { MenuRuntimeState } from '@shared/menu/runtime-state'
import { SPEAKER_DIARIZATION_MODEL_ID } from '@shared/models/auxiliary-models'
import { RecordingStatus, RunningStatus } from '@shared/types/enums'
import { WaitsFor } from '@shared/types/record-status'
import { useSyncExternalStore } from 'react'
import { useAiStore } from './ai.store'
import { useBenchmarkRunStore } from './benchmark-run.store'
import { useDictationConfigStore } from './dictation/dictation-config.store'
import { useDictationRuntimeStore } from './dictation/dictation-runtime.store'
import { useDownloadStore } from './download.store'
import { useLinkTranscriptionStore } from './link.store'
import { useRealtimeAppStore } from './live/app.store'
import { useGlobalRealtimeStore } from './live/global.store'
import { isLiveStatus, type LiveRunningInfo } from './live/live-fields'
import { useRealtimeMicrophoneStore } from './live/microphone.store'
import { usePlayStore } from './play.store'
import { useQmRecordingAppStore } from './recording/app.store'
import { useQmRecordingMicrophoneStore } from './recording/microphone.store'
import { useSpeakerDiarizationTaskStore } from './speaker-diarization.store'
import { readyTasks, useTaskStore } from './tasks.store'
import { useWindowsStore } from './windows.store'

type TrayFlag = Extract<keyof MenuRuntimeState, `is${string}`>
export type WorkImpact = 'blocksNavigation' | 'blocksFileOperations' | 'blocksTranscription' | 'blocksExit'

/** What one kind of work means to those who ask. Each question counts differently, so a kind answers each apart. */
export interface RunningWork {
  /** The tray's menu shows it by this flag. */
  trayFlag?: TrayFlag
  /** What it keeps the menu's commands from doing. */
  impacts?: WorkImpact[]
  /** It reads the cache folder, or is about to, so the folder must stay as it is. */
  usesCache?: boolean
  /** The models that it uses or waits for, by id. */
  models?: () => string[]
  /** A translation key: what to do before one of them can be deleted, where it isn't enough to wait. */
  heldText?: string
}

interface WorkKind {
  /** Those that `read` reads: whoever follows the table hears of their changes. */
  stores: { subscribe: (listener: () => void) => () => void }[]
  read: () => RunningWork
}

/** A dialog that listens stays open while it does, and only one may. */
const LISTENING: WorkImpact[] = ['blocksNavigation', 'blocksTranscription', 'blocksExit']

const listening = (isOpen: boolean, trayFlag: TrayFlag | false): RunningWork =>
  isOpen ? { trayFlag: trayFlag || 'isOccupied', impacts: LISTENING } : {}

/** Whoever reads "Recording" in the tray relies on it, so a dialog where nothing has begun doesn't count, nor the saving. */
function isRecording(store: typeof useQmRecordingMicrophoneStore | typeof useQmRecordingAppStore): boolean {
  const { recordingStatus, processSaveLoading } = store.getState()
  return recordingStatus !== RecordingStatus.Stopped && !processSaveLoading
}
const isLive = (store: { getState: () => { runningInfo: LiveRunningInfo } }) =>
  isLiveStatus(store.getState().runningInfo.status)

const hasAny = (tasks: object) => Object.keys(tasks).length > 0

/** Everything that a user may have under way. A feature adds its row, and no place that asks can forget it. */
const KINDS: Record<string, WorkKind> = {
  transcription: {
    stores: [useTaskStore],
    read() {
      const { waitingTasks, heldUpTasks, runningTasks } = useTaskStore.getState()
      // A damaged model must be deleted before it can come anew, for which some of them wait.
      const users = [...waitingTasks.filter(({ id }) => heldUpTasks[id] !== WaitsFor.Model), ...runningTasks]
      const isRunning = runningTasks.length > 0
      return {
        trayFlag: isRunning ? 'isTranscribing' : undefined,
        impacts: isRunning ? ['blocksNavigation', 'blocksFileOperations', 'blocksExit'] : [],
        usesCache: isRunning || readyTasks().length > 0,
        models: () => users.map(({ params }) => params.model ?? ''),
      }
    },
  },
  link: {
    stores: [useLinkTranscriptionStore],
    read() {
      const running = useLinkTranscriptionStore.getState().activeTasks.filter(isLinkTranscriptionTaskRunning)
      if (running.length === 0) return {}
      return {
        trayFlag: 'isTranscribing',
        impacts: ['blocksNavigation', 'blocksFileOperations', 'blocksExit'],
        usesCache: true,
        models: () => running.map((task) => task.initialTranscriptionPlan?.transcriptionParams?.model ?? ''),
      }
    },
  },
  speakers: {
    stores: [useSpeakerDiarizationTaskStore],
    read: () =>
      hasAny(useSpeakerDiarizationTaskStore.getState().tasks)
        ? { usesCache: true, models: () => [SPEAKER_DIARIZATION_MODEL_ID] }
        : {},
  },
  download: {
    stores: [useDownloadStore],
    read() {
      const { waiting, running } = useDownloadStore.getState()
      return { models: () => [...waiting, ...running].map(({ tag }) => tag) }
    },
  },
  benchmark: {
    stores: [useBenchmarkRunStore],
    read: () =>
      useBenchmarkRunStore.getState().step === 'running'
        ? {
            trayFlag: 'isOccupied',
            impacts: ['blocksNavigation', 'blocksTranscription'],
            models: () => Object.values(PERFORMANCE_BENCHMARK_MODELS),
          }
        : {},
  },
  aiAnswer: {
    stores: [useAiStore],
    read: () =>
      hasAny(useAiStore.getState().chatMessageLoading) ? { impacts: ['blocksFileOperations', 'blocksExit'] } : {},
  },
  aiTask: {
    stores: [useAiStore],
    read() {
      const tasks = Object.values(useAiStore.getState().aiTasks)
      const isRunning = tasks.some(({ runningStatus }) => Object.values(runningStatus).includes(true))
      return isRunning ? { impacts: ['blocksExit'] } : {}
    },
  },
  playback: {
    stores: [usePlayStore],
    read: () => (usePlayStore.getState().isPlaying ? { impacts: ['blocksExit'] } : {}),
  },
  recording: {
    stores: [useWindowsStore, useQmRecordingMicrophoneStore, useQmRecordingAppStore],
    read() {
      const { recordMicroModal, recordAppModal } = useWindowsStore.getState()
      const hasBegun = isRecording(useQmRecordingMicrophoneStore) || isRecording(useQmRecordingAppStore)
      return listening(recordMicroModal || recordAppModal, hasBegun && 'isRecording')
    },
  },
  liveTranscription: {
    stores: [useWindowsStore, useRealtimeMicrophoneStore, useRealtimeAppStore],
    read() {
      const { realtimeMicrophoneModal, realtimeAppModal } = useWindowsStore.getState()
      const isOpen = realtimeMicrophoneModal || realtimeAppModal
      const hasBegun = isLive(useRealtimeMicrophoneStore) || isLive(useRealtimeAppStore)
      return { ...listening(isOpen, hasBegun && 'isRealtimeRunning'), usesCache: isOpen }
    },
  },
  dictation: {
    stores: [useDictationConfigStore, useDictationRuntimeStore],
    read() {
      const { system, general } = useDictationConfigStore.getState()
      const { status, isProcessing } = useDictationRuntimeStore.getState()
      if (!system.isEnabled) return {}
      const held = { models: () => [general.model], heldText: I18nKey.warning.modelHeldByDictation }
      const isActive = status === RunningStatus.Running || isProcessing
      return isActive ? { trayFlag: 'isDictationActive', impacts: LISTENING, usesCache: true, ...held } : held
    },
  },
  globalTranscription: {
    stores: [useWindowsStore, useGlobalRealtimeStore],
    read() {
      const isOpen = useWindowsStore.getState().globalRealtimeModal
      return { ...listening(isOpen, isLive(useGlobalRealtimeStore) && 'isGlobalRealtimeRunning'), usesCache: isOpen }
    },
  },
}

const readAll = () => Object.values(KINDS).map((kind) => kind.read())

export const trayFlagsOfRunningWork = (): Partial<MenuRuntimeState> =>
  Object.fromEntries(readAll().flatMap(({ trayFlag }) => (trayFlag ? [[trayFlag, true]] : [])))

export const hasImpact = (impact: WorkImpact) => readAll().some(({ impacts }) => impacts?.includes(impact))

const isCacheInUse = () => readAll().some(({ usesCache }) => usesCache)

/** What to do before a model can be deleted, as a translation key; nothing when no work needs it. */
export function modelHeldText(model: string): string | undefined {
  const holder = readAll().find(({ models }) => models?.().includes(model))
  return holder && (holder.heldText ?? I18nKey.warning.modelInUse)
}

export const modelsOfRunningWork = () => readAll().flatMap(({ models }) => models?.() ?? [])

function subscribe(listener: () => void): () => void {
  const stores = new Set(Object.values(KINDS).flatMap((kind) => kind.stores))
  const removers = [...stores].map((store) => store.subscribe(listener))
  return () => {
    for (const remove of removers) remove()
  }
}

/** Whether any work is under way that reads the cache, or is about to. */
export const useHasRunningTasks = () => ({ hasRunningTasks: useSyncExternalStore(subscribe, isCacheInUse) })
