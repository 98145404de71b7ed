import type { RealtimeSessionContentSnapshot } from '@shared/live/session-content'
import { RunningStatus, WhisperModel } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { Media } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { useRef } from 'react'
import type { StoreApi, UseBoundStore } from 'zustand'
import { shallow } from 'zustand/shallow'
import { realtimeConfigScopes, switchRealtimeModel } from './config-scopes'

/** The committed text of a session, as its windows show it. The main process holds the true one. */
export interface LiveContent {
  /** Oldest first. */
  transcribes: Segment[]
  /** By segment key. */
  translationMap: Record<string, string>
  pendingTranslationIds: string[]
}

export interface LiveRunningInfo {
  status: RunningStatus
  isStarting: boolean
  isStopping: boolean
  /** As in "01:05". Pauses don't count. */
  recordingTime: string
  /** The same in milliseconds. */
  recordingTimeN: number
  /** Who captures the sound. */
  audioPath?: string
  /** 0 to 100. */
  volume?: number
  saveFilePath?: string
  saveFileUrl?: string
  /** A session has ended, and its result is on the screen. */
  isRunningDone?: boolean
  newMedia?: Media
}

/** What the live screens for the microphone and for one program have in common. */
export interface LiveFields extends LiveContent {
  model: string
  /** The model runs on the ML engine, not on whisper. */
  isAsrModel: boolean
  runningInfo: LiveRunningInfo
  /** Tells the translation settings in force from earlier ones. */
  translationConfigKey: string | null
  isEnableTranslation: boolean
  /** The transcript follows new text. */
  autoScroll: boolean
  isUseDetailMode: boolean
}

export const noContent: LiveContent = { transcribes: [], translationMap: {}, pendingTranslationIds: [] }

export const notRunning: LiveRunningInfo = {
  status: RunningStatus.Closed,
  isStarting: false,
  isStopping: false,
  recordingTime: '',
  recordingTimeN: 0,
}

export const noLiveSession: LiveFields = {
  ...noContent,
  model: WhisperModel.Tiny,
  isAsrModel: false,
  runningInfo: notRunning,
  translationConfigKey: null,
  isEnableTranslation: false,
  autoScroll: true,
  isUseDetailMode: false,
}

/** Those that start afresh with every page. */
export const TRANSIENT_LIVE_FIELDS = [
  'runningInfo',
  'transcribes',
  'translationMap',
  'pendingTranslationIds',
  'translationConfigKey',
] as const satisfies (keyof LiveFields)[]

/** The level changes 30 times a second, and the clock runs: whoever shows them asks for them alone. */
type Calm<Store extends { runningInfo: LiveRunningInfo }> = Omit<Store, 'actions' | 'runningInfo'> & {
  runningInfo: Omit<LiveRunningInfo, 'volume' | 'recordingTime' | 'recordingTimeN'>
}

export type CalmLiveFields = Calm<LiveFields>

export function useCalmData<Store extends { actions: unknown; runningInfo: LiveRunningInfo }>(
  useStore: UseBoundStore<StoreApi<Store>>,
): Calm<Store> {
  const last = useRef<Calm<Store>>(null)
  return useStore(({ actions, runningInfo: all, ...data }) => {
    const { volume, recordingTime, recordingTimeN, ...info } = all
    const held = last.current
    const runningInfo = held && shallow(held.runningInfo, info) ? held.runningInfo : info
    const next: Calm<Store> = { ...data, runningInfo }
    if (!held || !shallow(held, next)) last.current = next
    return last.current ?? next
  })
}

type Change<State> = (change: Partial<State> | ((state: State) => Partial<State>)) => void

/** What the projection of a session's content calls. */
export const contentActions = (set: Change<LiveContent>) => ({
  setContentSnapshot: ({ segments, translationMap, pendingTranslationIds }: RealtimeSessionContentSnapshot) =>
    set({ transcribes: segments, translationMap, pendingTranslationIds }),
  appendSegments: (segments: Segment[], options: { pendingTranslationIds?: string[] } = {}) =>
    set(({ transcribes, pendingTranslationIds: pending }) => ({
      transcribes: [...transcribes, ...segments],
      pendingTranslationIds: [...new Set([...pending, ...(options.pendingTranslationIds ?? [])])],
    })),
  addTranslations: (translations: Record<string, string>) =>
    set(({ translationMap, pendingTranslationIds }) => ({
      translationMap: { ...translationMap, ...translations },
      pendingTranslationIds: pendingTranslationIds.filter((key) => !Object.hasOwn(translations, key)),
    })),
  setPendingTranslationIds: (pendingTranslationIds: string[]) => set({ pendingTranslationIds }),
})

export function liveActions(scope: LiveScope, set: Change<LiveFields>) {
  const setRunningInfo = (change: Partial<LiveRunningInfo>) =>
    set(({ runningInfo }) => ({ runningInfo: { ...runningInfo, ...change } }))
  const content = contentActions(set as Change<LiveContent>)

  return {
    ...content,
    setContentSnapshot(snapshot: RealtimeSessionContentSnapshot): void {
      content.setContentSnapshot(snapshot)
      set({ translationConfigKey: snapshot.activeTranslationConfigKey })
    },
    /** Its engine's settings follow. Only whisper has a detail mode. */
    setModel: (model: string) =>
      switchRealtimeModel(
        model,
        (chosen, isAsrModel) => set({ model: chosen, isAsrModel, ...(isAsrModel && { isUseDetailMode: false }) }),
        realtimeConfigScopes[scope].store.getState().actions,
      ),
    setRunningInfo,
    setRecordingTime: (recordingTime: string, recordingTimeN: number) =>
      setRunningInfo({ recordingTime, recordingTimeN }),
    setTranslationConfigKey: (translationConfigKey: string | null) => set({ translationConfigKey }),
    setEnableTranslation: (isEnableTranslation: boolean) => set({ isEnableTranslation }),
    setAutoScroll: (autoScroll: boolean) => set({ autoScroll }),
    setIsUseDetailMode: (isUseDetailMode: boolean) => set({ isUseDetailMode }),
    /** Forgets the session before. */
    resetSession: () => set({ ...noContent, translationConfigKey: null, runningInfo: notRunning }),
  }
}

export const isLiveStatus = (status: RunningStatus) =>
  status === RunningStatus.Running || status === RunningStatus.Paused
