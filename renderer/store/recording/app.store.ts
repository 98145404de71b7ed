/*
 * Keeps the state of the recording dialog for windows and screens: the shared recording fields
 * plus the list of sources and the selected one. A refresh fetches the list, lets the list sync
 * settle the selection, and turns to the permission guide when no list comes back or something
 * fails. Selecting by hand changes the store at once and tells the main process in the background.
 */
import { observeOperation } from '@renderer/services/log'
import { ensureHomePermissionsOrGuide } from '@renderer/store/permission-guide.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { announceSelection, createListSync, getWindowAndAppList, type RecordableWindow } from './recordable-windows'
import { noRecording, type RecordingFields, recordingSetters } from './recording-fields'

interface AppRecordingData extends RecordingFields {
  windowList: RecordableWindow[]
  selectedWindow: RecordableWindow | null
  refreshAppListLoading: boolean
  /** True once the list has been fetched, whatever came of it. */
  windowListReady: boolean
  /** A film of the selected window begins. */
  isStarting: boolean
}

const noAppRecording: AppRecordingData = {
  ...noRecording,
  windowList: [],
  selectedWindow: null,
  refreshAppListLoading: false,
  windowListReady: false,
  isStarting: false,
}

function appRecordingActions(set: (change: Partial<AppRecordingData>) => void, get: () => AppRecordingData) {
  const syncWindowListSelection = createListSync(get, set)

  async function refreshWindowsList(): Promise<void> {
    // The refresh passes itself as the retry, so the list loads by itself once the guide's recheck
    // finds nothing missing. If nothing is missing now, the guide stays closed.
    const showGuide = () => ensureHomePermissionsOrGuide(['screenRecording'], refreshWindowsList)
    await observeOperation({
      event: 'recording.app.window_list.refresh',
      handler: async (operation) => {
        set({ refreshAppListLoading: true })
        try {
          const windowList = await getWindowAndAppList()
          // Only a missing list leads to the guide; an empty array goes on to the sync.
          if (!windowList) {
            await showGuide()
            const message = 'No recordable windows returned; showing permission guide'
            return operation.end({ status: 'fail', message })
          }
          const { selectedWindow, resolution } = await syncWindowListSelection(windowList)
          const context = { selectedWindowId: selectedWindow?.id, resolution }
          operation.end({ status: 'success', message: 'Recordable window list refreshed', context })
        } catch (error) {
          // A failure to ask for permissions is dropped here, so that the error that led here is
          // still the one reported.
          await showGuide().catch(() => {})
          const message = 'Failed to refresh recordable window list'
          operation.end({ status: 'fail', message, extra: { error: tryGetErrorMessage(error) } })
        } finally {
          // Runs after the early return and after errors as well, so a view that waits for the
          // list never waits forever on a failed fetch.
          set({ refreshAppListLoading: false, windowListReady: true })
        }
      },
    })
  }

  return {
    ...recordingSetters(set),
    syncWindowListSelection,
    refreshWindowsList,
    setSelectedWindow(selectedWindow: RecordableWindow | null): void {
      // Read before the change, because the announcement needs both the old and the new selection.
      const { selectedWindow: previous } = get()
      set({ selectedWindow })
      // A start tells the main process once more.
      void announceSelection(previous, selectedWindow).catch(() => {})
    },
    // `set` merges, so the actions survive although they are not part of these values.
    reset: () => set(noAppRecording),
  }
}

/** The dialog that records a window or a screen. */
export const useQmRecordingAppStore = create<AppRecordingData & { actions: ReturnType<typeof appRecordingActions> }>()(
  (set, get) => ({ ...noAppRecording, actions: appRecordingActions(set, get) }),
)

/**
 * The rest pattern makes a new object on each call; the shallow comparison keeps views from
 * rendering again while the fields are the same.
 */
export const useRecordingAppData = () => useQmRecordingAppStore(useShallow(({ actions, ...data }) => data))
export const useRecordingAppActions = () => useQmRecordingAppStore((store) => store.actions)
