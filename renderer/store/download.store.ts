/*
 * Tracks model downloads by tag, from waiting through running to an entry in the history. It does
 * no downloading and doesn't move a task along by itself: the caller takes it off the waiting
 * list, starts it, records the history and finishes it in separate calls. Progress and phase exist
 * for a running task and go when it finishes or is cancelled, whereas history entries stay until
 * they are forgotten, cleared or pushed out by newer ones. After a reload, tasks that were running
 * wait again ahead of the others.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import type { DownloadProgress } from '@shared/types/download'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import {
  COREML_TAG_ENDING,
  type DownloadHistoryEntry,
  type DownloadTask,
  generateCoreMLTag,
  inferCategory,
  resolveDownloadStartProgress,
} from './download/task'
import { type SavedRecord, savedAs } from './persistence'

/**
 * Counted in starts, not tags. The 201st entry pushes out the oldest.
 */
const HISTORY_LIMIT = 200

export type DownloadPhase = 'preparing' | 'downloading' | 'postProcessing' | 'warmingUp'
export type DownloadProgressEntry = DownloadProgress & { tag: string }
/**
 * Partial, so that looking up a tag may give undefined and callers have to allow for it.
 */
type ByTag<Value> = Partial<Record<string, Value>>

export interface DownloadData {
  /** For a free slot, in the order in which they will start. */
  waiting: DownloadTask[]
  /** In the order of their start. */
  running: DownloadTask[]
  progress: ByTag<DownloadProgressEntry>
  taskPhaseMap: ByTag<DownloadPhase>
  /** Of each tag's latest start; kept after its end. */
  cancelIdMap: ByTag<number>
  /** Oldest first. */
  history: DownloadHistoryEntry[]
}

/**
 * A bare number is taken as the percentage: 40 becomes `percentage: 40` with zero bytes and zero
 * elapsed time. A full record keeps its fields, with a missing elapsed time set to 0.
 */
function progressEntry(tag: string, progress: DownloadProgress | number): DownloadProgressEntry {
  if (typeof progress === 'number') return { tag, percentage: progress, downloadedBytes: 0, elapsedTime: 0 }
  return { ...progress, tag, elapsedTime: progress.elapsedTime ?? 0 }
}

function downloadActions(set: (change: (data: DownloadData) => Partial<DownloadData>) => void) {
  // Clears what belongs to a run. The waiting list, the cancel ids and the history are left as
  // they are, and unknown tags do no harm.
  function forget(...tags: string[]): void {
    const rest = <Value>(map: ByTag<Value>) =>
      Object.fromEntries(Object.entries(map).filter(([tag]) => !tags.includes(tag)))
    set(({ running, progress, taskPhaseMap }) => ({
      running: running.filter(({ tag }) => !tags.includes(tag)),
      progress: rest(progress),
      taskPhaseMap: rest(taskPhaseMap),
    }))
  }

  // Changes the tag's newest entry that is still `downloading`, or nothing if there is none. A tag
  // may have several entries, one for each start. Once a final status is set the entry is closed,
  // so progress that arrives late can't alter it.
  function changeOpenEntry(tag: string, change: Partial<DownloadHistoryEntry>): void {
    set(({ history }) => {
      const open = history.findLast(({ task, status }) => task.tag === tag && status === 'downloading')
      // The entry is matched by reference, which leaves older entries with the same tag untouched.
      return { history: history.map((entry) => (entry === open ? { ...entry, ...change } : entry)) }
    })
  }

  return {
    addWaiting: (task: DownloadTask) => set(({ waiting }) => ({ waiting: [...waiting, task] })),

    removeWaiting: (tags: string[]) =>
      set(({ waiting }) => ({ waiting: waiting.filter(({ tag }) => !tags.includes(tag)) })),

    // Doesn't take the task off the waiting list or write to the history; `removeWaiting` and
    // `addHistoryStart` do that.
    startDownload: (task: DownloadTask) =>
      set(({ running, progress, taskPhaseMap, history }) => {
        // Above 0 when there is earlier progress to go on from. A start of 35 shows 35 percent in
        // the phase `downloading`, while 0 begins with `preparing`.
        const start = resolveDownloadStartProgress(task, history)
        return {
          running: [...running, task],
          progress: { ...progress, [task.tag]: progressEntry(task.tag, start) },
          taskPhaseMap: { ...taskPhaseMap, [task.tag]: start > 0 ? 'downloading' : 'preparing' },
        }
      }),

    // `isFailed` goes to the log and nowhere else. The history learns the outcome through
    // `setHistoryStatus`.
    finishRunTask(tag: string, isFailed = false): void {
      forget(tag)
      OBS_LOGGER.debug({ event: 'download.task.finish', message: 'Download task finished', context: { tag, isFailed } })
    },

    /** Removes no file: the save path never holds an unfinished download, at most a good older one. */
    cancelDownload(tag: string): void {
      // The CoreML encoder runs under a tag derived from the model's, so cancelling the model has
      // to clear both.
      forget(tag, generateCoreMLTag(tag))
      OBS_LOGGER.debug({ event: 'download.task.cancel', message: 'Download task cancelled', context: { tag } })
    },

    updateProgress: (tag: string, latest: DownloadProgress | number) =>
      set(({ progress }) => ({ progress: { ...progress, [tag]: progressEntry(tag, latest) } })),

    setTaskPhase: (tag: string, phase: DownloadPhase) =>
      set(({ taskPhaseMap }) => ({ taskPhaseMap: { ...taskPhaseMap, [tag]: phase } })),

    setCancelId: (tag: string, cancelId: number) =>
      set(({ cancelIdMap }) => ({ cancelIdMap: { ...cancelIdMap, [tag]: cancelId } })),

    addHistoryStart: (task: DownloadTask) =>
      set(({ history }) => {
        const entry: DownloadHistoryEntry = {
          task,
          status: 'downloading',
          progress: resolveDownloadStartProgress(task, history),
          startedAt: Date.now(),
          category: inferCategory(task),
        }
        // The new entry goes to the end and the cut is made from the front, which keeps the order
        // oldest first.
        return { history: [...history, entry].slice(-HISTORY_LIMIT) }
      }),

    forgetHistory: (tags: string[]) =>
      set(({ history }) => ({ history: history.filter(({ task }) => !tags.includes(task.tag)) })),

    clearHistory: () => set(() => ({ history: [] })),

    setHistoryProgress: (tag: string, progress: number) => changeOpenEntry(tag, { progress }),

    // Completion sets the progress to 100, while other statuses keep the last known value. `error`
    // and `reason` are overwritten even when left out, so old ones don't linger.
    setHistoryStatus: (tag: string, status: DownloadHistoryEntry['status'], error?: string, reason?: string) =>
      changeOpenEntry(tag, {
        status,
        error,
        reason,
        finishedAt: Date.now(),
        ...(status === 'completed' && { progress: 100 }),
      }),
  }
}

type DownloadStore = DownloadData & { actions: ReturnType<typeof downloadActions> }

/**
 * The least that a saved task needs to be taken up again: tag, URL and save path as strings.
 */
const isTask = (saved: unknown) =>
  isRecord(saved) && [saved.tag, saved.url, saved.savePath].every((field) => typeof field === 'string')

/** What an earlier page has left goes on in its old order. An encoder for CoreML is put in its place by that page only. */
function waitAgain({ running, waiting }: SavedRecord): SavedRecord {
  // Running tasks come first because they had started earlier: running A with B and C waiting
  // gives A, B, C. A list missing from the record leaves an undefined here, which `isTask` filters
  // out.
  const left = [running, waiting].flat().filter(isTask) as DownloadTask[]
  return { waiting: left.filter(({ tag }) => !tag.endsWith(COREML_TAG_ENDING)), running: [] }
}

/** The model downloads of the main window. The download centre writes it; screens only read. */
export const useDownloadStore = create<DownloadStore>()(
  persist(
    (set) => ({
      waiting: [],
      running: [],
      progress: {},
      taskPhaseMap: {},
      cancelIdMap: {},
      history: [],
      actions: downloadActions(set),
    }),
    savedAs<DownloadStore>('download-storage', {
      transient: ['progress', 'taskPhaseMap', 'cancelIdMap', 'history'],
      repair: waitAgain,
    }),
  ),
)

export const useDownloadDataSelector = (): DownloadData => useDownloadStore(useShallow(({ actions, ...data }) => data))
/** @public */
export const useDownloadActionsSelector = () => useDownloadStore((store) => store.actions)
/**
 * For code outside React. It gives the state of the moment and subscribes to nothing.
 */
export const getDownloadStoreState = () => useDownloadStore.getState()

/**
 * Without the second argument this reads the current state once. A component should pass the data
 * from its selector, so that it renders again when the list changes.
 */
export const isDownloadRunning = (tag: string, { running }: Pick<DownloadData, 'running'> = getDownloadStoreState()) =>
  running.some((task) => task.tag === tag)

export const isDownloadWaiting = (tag: string, { waiting }: Pick<DownloadData, 'waiting'> = getDownloadStoreState()) =>
  waiting.some((task) => task.tag === tag)
