/*
 * Joins the common live fields and the actions of the microphone scope into one persisted store,
 * with one hook for its data and one for its actions.
 */
import { savedAs } from '@renderer/store/persistence'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { migrateLegacyRealtimeModelState } from './config-scopes'
import { type LiveFields, liveActions, noLiveSession, TRANSIENT_LIVE_FIELDS, useCalmData } from './live-fields'

type RealtimeMicrophoneStore = LiveFields & { actions: ReturnType<typeof liveActions> }

/** Live transcription of the microphone. */
export const useRealtimeMicrophoneStore = create<RealtimeMicrophoneStore>()(
  persist(
    (set) => ({ ...noLiveSession, actions: liveActions('microphone', set) }),
    savedAs<RealtimeMicrophoneStore>('realtime-microphone-storage', {
      transient: [...TRANSIENT_LIVE_FIELDS],
      // The migration returns undefined for anything but a record; the empty object then adds no
      // saved fields.
      repair: (saved) => migrateLegacyRealtimeModelState(saved) ?? {},
    }),
  ),
)

export const useRealtimeMicrophoneData = () => useCalmData(useRealtimeMicrophoneStore)
export const useRealtimeMicrophoneActions = () => useRealtimeMicrophoneStore((store) => store.actions)
