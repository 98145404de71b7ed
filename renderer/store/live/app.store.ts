/*
 * Holds the state of live transcription for one program or screen: the session fields shared with
 * other live sources, plus the windows on offer and the chosen one. Refreshing reads the windows,
 * passes them to the list sync and opens the permission guide when no list comes back or the
 * reading fails. The store is persisted without the session fields, the list, the choice and the
 * loading flags, so these start afresh each time.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { ensureHomePermissionsOrGuide } from '@renderer/store/permission-guide.store'
import { savedAs } from '@renderer/store/persistence'
import {
  announceSelection,
  createListSync,
  getWindowAndAppList,
  type RecordableWindow,
} from '@renderer/store/recording/recordable-windows'
import { tryGetErrorMessage } from '@shared/log/errors'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { migrateLegacyRealtimeModelState } from './config-scopes'
import { type LiveFields, liveActions, noLiveSession, TRANSIENT_LIVE_FIELDS, useCalmData } from './live-fields'

interface RealtimeAppData extends LiveFields {
  windowList: RecordableWindow[]
  selectedWindow: RecordableWindow | null
  /** The list is being read: `spin` again, `skeleton` while there is none yet. */
  isLoading: { spin: boolean; skeleton: boolean }
}

/** It has been read, and offers nothing to listen to. */
export const isSourceListEmpty = ({ windowList, isLoading }: Pick<RealtimeAppData, 'windowList' | 'isLoading'>) =>
  windowList.length === 0 && !isLoading.skeleton && !isLoading.spin

/**
 * `skeleton` starts as true, so a list that was never read does not pass for an empty one in
 * `isSourceListEmpty`.
 */
const noAppSession: RealtimeAppData = {
  ...noLiveSession,
  windowList: [],
  selectedWindow: null,
  isLoading: { spin: false, skeleton: true },
}

type Change = Partial<RealtimeAppData> | ((data: RealtimeAppData) => Partial<RealtimeAppData>)

function appActions(set: (change: Change) => void, get: () => RealtimeAppData) {
  const live = liveActions('app', set as Parameters<typeof liveActions>[1])

  const syncWindowListSelection = createListSync(get, set)

  // The skeleton is only for a first read: with no windows, loading gives spin and skeleton both
  // true; with three windows, spin alone. Passing false clears both.
  const setIsLoading = (isLoading: boolean) =>
    set(({ windowList }) => ({ isLoading: { spin: isLoading, skeleton: isLoading && windowList.length === 0 } }))

  async function refreshWindowsList(): Promise<void> {
    // Hands this refresh to the guide as its follow-up, so the list can be read again from there.
    const showGuide = () => ensureHomePermissionsOrGuide(['screenRecording'], refreshWindowsList)
    setIsLoading(true)
    try {
      const windowList = await getWindowAndAppList()
      if (windowList) await syncWindowListSelection(windowList)
      else await showGuide()
    } catch (error) {
      const message = 'Failed to refresh recordable windows'
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'realtime_app.window_list.refresh', message, extra })
      // A failure of the guide itself is swallowed, so callers of a refresh get no rejection from
      // this branch.
      await showGuide().catch(() => {})
    } finally {
      // Runs after the guide's promise has settled too, so the loading flags stay on until then.
      setIsLoading(false)
    }
  }

  /** A start keeps the list and what was chosen from it. */
  function resetSession({ preserveSourceList = false } = {}): void {
    live.resetSession()
    // Without the option the list is emptied and the skeleton flag set again, as before the first
    // read.
    if (!preserveSourceList) set({ windowList: [], selectedWindow: null, isLoading: noAppSession.isLoading })
  }

  // The spread has to come first, so that the `resetSession` defined here replaces the shared one,
  // which knows nothing of the windows.
  return {
    ...live,
    syncWindowListSelection,
    refreshWindowsList,
    setIsLoading,
    resetSession,
    setSelectedWindow(selectedWindow: RecordableWindow | null): void {
      // Read before `set`, because the announcement needs both the old and the new choice.
      const { selectedWindow: previous } = get()
      set({ selectedWindow })
      // A start tells the main process once more.
      void announceSelection(previous, selectedWindow).catch(() => {})
    },
    // Takes no arguments on purpose: a value passed by a caller, such as an event, cannot reach
    // the options of `resetSession`.
    reset: () => resetSession(),
  }
}

type RealtimeAppStore = RealtimeAppData & { actions: ReturnType<typeof appActions> }

/** Live transcription of one program or screen. */
export const useRealtimeAppStore = create<RealtimeAppStore>()(
  persist(
    (set, get) => ({ ...noAppSession, actions: appActions(set, get) }),
    savedAs<RealtimeAppStore>('realtime-app-storage', {
      transient: [...TRANSIENT_LIVE_FIELDS, 'windowList', 'selectedWindow', 'isLoading'],
      // An empty object stands in when the migration finds nothing it can read.
      repair: (saved) => migrateLegacyRealtimeModelState(saved) ?? {},
    }),
  ),
)

export const useRealtimeAppData = () => useCalmData(useRealtimeAppStore)
export const useRealtimeAppActions = () => useRealtimeAppStore((store) => store.actions)
