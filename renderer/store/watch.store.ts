import { create } from 'zustand'
import { choiceActions } from './watch/choice-actions'
import { configActions } from './watch/config-actions'
import { taskActions } from './watch/task-actions'
import { type GetWatch, nothingWatched, type SetWatch, type WatchData } from './watch/watch-data'

export { isActiveWatchTask } from './watch/task-lists'
export type { FileExplorerViewMode, WatchData, WatchTaskListFilter } from './watch/watch-data'

function watchActions(set: SetWatch, get: GetWatch) {
  const tasks = taskActions(set, get)
  return { ...tasks, ...configActions(set, get, tasks), ...choiceActions(set, get, tasks) }
}

type WatchStore = WatchData & { actions: ReturnType<typeof watchActions> }

/** The main window's copy of the watched folders and their files. It shows nothing: whoever acts says how it went. */
export const useWatchStore = create<WatchStore>()((set, get) => ({
  ...nothingWatched,
  actions: watchActions(set, get),
}))

export const useWatchStoreActions = () => useWatchStore((store) => store.actions)
