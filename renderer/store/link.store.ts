/*
 * Joins the actions on links in work into one store, together with the state of the selection and
 * the overview. The action groups share one task list built on the store's set and get, so they
 * work on the same tasks. Components read through selectors that differ in how often they cause a
 * render.
 */
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { recoveryActions } from './link/recovery-actions'
import { runActions } from './link/run-actions'
import { taskActions } from './link/task-actions'
import { type LinkData, noLinks, type SetLinkData, taskList } from './link/task-list'

function linkActions(set: SetLinkData, get: () => LinkData) {
  const list = taskList(set, get)
  // Kept apart and not spread, so that the store exposes just the actions picked from it below.
  const recovery = recoveryActions(list)
  return {
    getTask: list.getTask,
    addTasks: list.addTasks,
    updateTask: list.updateTask,
    updateEach: list.updateEach,
    clearActiveTasks: () => set({ activeTasks: [] }),

    // Task and source are set together, because the source decides where the selected task is
    // looked up.
    setSelectedTask: (selectedTask: LinkData['selectedTask'], selectedSource: LinkData['selectedSource']) =>
      set({ selectedTask, selectedSource }),
    clearSelection: () => set({ selectedTask: null, selectedSource: null }),

    setOverviewSearchQuery: (overviewSearchQuery: string) => set({ overviewSearchQuery }),
    setOverviewSortOption: (overviewSortOption: LinkData['overviewSortOption']) => set({ overviewSortOption }),
    setOverviewFilterType: (overviewFilterType: LinkData['overviewFilterType']) => set({ overviewFilterType }),
    setOverviewHistoryStatusFilter: (overviewHistoryStatusFilter: LinkData['overviewHistoryStatusFilter']) =>
      set({ overviewHistoryStatusFilter }),

    ...taskActions(list),
    ...runActions(list),
    retryHistoryTask: recovery.retryHistoryTask,
    prepareTranscription: recovery.prepareTranscription,
    restoreManualInputTasks: recovery.restoreManualInputTasks,
  }
}

/** The links that are being transcribed in the current space. The main process has the last word on each of them. */
export const useLinkTranscriptionStore = create<LinkData & { actions: ReturnType<typeof linkActions> }>()(
  (set, get) => ({ ...noLinks, actions: linkActions((changes) => void set(changes), get) }),
)

/**
 * Stays the same object through state changes, so using it alone causes no new render.
 */
export const useLinkTranscriptionActionsSelector = () => useLinkTranscriptionStore((store) => store.actions)

/** What the user looks at. It stays the same while tasks change, which they do many times a second. */
export const useLinkViewSelector = () =>
  useLinkTranscriptionStore(useShallow(({ actions, activeTasks, ...view }) => view))

/** @public */
export function useLinkTranscriptionDataSelector() {
  // Includes `activeTasks`, so a component that uses this renders again whenever the tasks change.
  const data = useLinkTranscriptionStore(useShallow(({ actions, ...rest }) => rest))
  // The selected active task is looked up by id in the current list, so it shows the latest state
  // and becomes null once the task has left.
  const { activeTasks, selectedTask, selectedSource } = data
  return {
    ...data,
    hasSelection: selectedTask !== null && selectedSource !== null,
    selectedHistoryTask: selectedSource === 'history' ? selectedTask : null,
    selectedActiveTask:
      selectedSource === 'active' ? (activeTasks.find(({ id }) => id === selectedTask?.id) ?? null) : null,
    pendingTranscriptionConfigTaskIds: activeTasks.flatMap((task) =>
      task.pendingInitialTranscriptionConfig ? task.id : [],
    ),
  }
}
