/*
 * Holds the queue of transcription runs and, keyed by run id, the live values of those under way.
 * A run enters the waiting list, moves to the running list with progress 0, and on ending leaves
 * that list together with its live values. Progress, stage and segment updates touch only the
 * entry of their run and copy the map around it, so subscribers can compare by reference. The
 * hooks at the end differ mainly in how much of this they watch, and so in how often they redraw a
 * component.
 */
import { TranscriptionStage } from '@shared/types/enums'
import type { HeldUpRuns, RunHistory } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { useMemo } from 'react'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { isSameList, useStableSelector } from './use-stable-selector'
import { without } from './without'

/** Whether the preview's segments are final, or may still be merged. */
export type SegmentationMode = 'stable' | 'provisional-vad-merge' | 'provisional-vad-exact-concat'
export type StageMessageParams = Record<string, unknown>

/**
 * Partial, because a lookup may find no entry; readers must handle undefined.
 */
type ByRunId<Value> = Partial<Record<number, Value>>
/**
 * Hooks accept a missing id, so a component can call them unconditionally before it knows its run.
 */
type RunId = number | null | undefined

/** These hold entries only for runs that have started and not ended. */
interface RunningValues {
  /** Percent. A run stays at 100 until its result is stored. */
  runningTaskProgress: ByRunId<number>
  runningTaskStage: ByRunId<TranscriptionStage>
  runningTaskStageMessageKey: ByRunId<string>
  runningTaskStageMessageParams: ByRunId<StageMessageParams>
  runningTaskSegment: ByRunId<Segment[]>
  runningTaskSegmentationMode: ByRunId<SegmentationMode>
  runningTaskEffectiveProcessors: ByRunId<number>
}

interface TaskData extends RunningValues {
  waitingTasks: RunHistory[]
  /** Those of them that cannot start now, or of which that is not known yet. They let the others go first. */
  heldUpTasks: HeldUpRuns
  runningTasks: RunHistory[]
}

export interface TaskStore extends TaskData {
  computed: { readonly runningTasksId: number[]; readonly waitingTasksId: number[] }
  actions: ReturnType<typeof taskActions>
}

/**
 * Serves as the initial state and as the list of fields to clear when a run ends. The type demands
 * each field here, so a newly added one is cleared without a change to endTask.
 */
const noRunningValues: RunningValues = {
  runningTaskProgress: {},
  runningTaskStage: {},
  runningTaskStageMessageKey: {},
  runningTaskStageMessageParams: {},
  runningTaskSegment: {},
  runningTaskSegmentationMode: {},
  runningTaskEffectiveProcessors: {},
}
const RUNNING_FIELDS = Object.keys(noRunningValues) as (keyof RunningValues)[]

const except = (runs: RunHistory[], runId: number) => runs.filter(({ id }) => id !== runId)

function taskActions(set: (changes: Partial<TaskData>) => void, get: () => TaskData) {
  /** No value deletes the entry. */
  const entry = <Field extends keyof RunningValues>(
    field: Field,
    runId: number,
    value?: RunningValues[Field][number],
  ) => ({
    [field]: value === undefined ? without(get()[field], runId) : { ...get()[field], [runId]: value },
  })
  // Stage, message key and parameters change together. Without a key the old message and its
  // parameters are deleted, so a new stage cannot show the text of the one before; parameters
  // given without a key are dropped.
  const stageEntries = (runId: number, stage: TranscriptionStage, key?: string, params?: StageMessageParams) => ({
    ...entry('runningTaskStage', runId, stage),
    ...entry('runningTaskStageMessageKey', runId, key || undefined),
    ...entry('runningTaskStageMessageParams', runId, key ? params : undefined),
  })
  // One set call removes the run and its entries, so no subscriber sees a run that is half gone.
  // Calling it for an unknown id changes no list or entry.
  const endTask = ({ id }: Pick<RunHistory, 'id'>) =>
    set(
      Object.assign(
        { runningTasks: except(get().runningTasks, id) },
        ...RUNNING_FIELDS.map((field) => entry(field, id)),
      ),
    )

  return {
    addWaitingTasks(runs: RunHistory | RunHistory[]) {
      // Runs already waiting or running are skipped. With 3 and 8 waiting, adding 5 and 8 gives 3,
      // 5, 8.
      const known = [...get().waitingTasks, ...get().runningTasks].map(({ id }) => id)
      const added = [runs].flat().filter(({ id }) => !known.includes(id))
      // One that had to stop goes back to its place.
      set({ waitingTasks: [...get().waitingTasks, ...added].sort((a, b) => a.id - b.id) })
    },
    holdUpTasks: (heldUpTasks: HeldUpRuns) => set({ heldUpTasks }),
    // Affects the waiting list only; a run that has already started goes on.
    cancelWaitingTask: (runId: number) => set({ waitingTasks: except(get().waitingTasks, runId) }),
    // The move is a single update, so the run is never seen in both lists or in neither. The
    // progress entry of 0 matters as well: without an entry the run would not count as in
    // progress.
    runWaitingTask: (run: RunHistory) =>
      set({
        runningTasks: [...get().runningTasks, run],
        waitingTasks: except(get().waitingTasks, run.id),
        ...entry('runningTaskProgress', run.id, 0),
        ...stageEntries(run.id, TranscriptionStage.Preparing),
      }),
    finishRunningTask: endTask,
    removeRunningTask: endTask,
    updateProgress: (runId: number, progress: number) => set(entry('runningTaskProgress', runId, progress)),
    updateStage: (runId: number, stage: TranscriptionStage, messageKey?: string, messageParams?: StageMessageParams) =>
      set(stageEntries(runId, stage, messageKey, messageParams)),
    // Replaces the run's whole list; segments are not appended to the earlier ones.
    updateSegments: (runId: number, segments: Segment[]) => set(entry('runningTaskSegment', runId, segments)),
    setSegmentationMode: (runId: number, mode: SegmentationMode) =>
      set(entry('runningTaskSegmentationMode', runId, mode)),
    setEffectiveProcessors: (runId: number, count: number) =>
      set(entry('runningTaskEffectiveProcessors', runId, count)),
  }
}

/** The file transcriptions that wait or run, each known by its run. A new page takes them over from the main process. */
export const useTaskStore = create<TaskStore>()((set, get) => ({
  waitingTasks: [],
  heldUpTasks: {},
  runningTasks: [],
  ...noRunningValues,
  computed: {
    // The getters sit in a nested object on purpose of staying live: zustand merges the top level
    // by copying values, which would freeze a getter there at its first result. Each read builds a
    // new array, so it is no stable value for a selector.
    get runningTasksId() {
      return get().runningTasks.map(({ id }) => id)
    },
    get waitingTasksId() {
      return get().waitingTasks.map(({ id }) => id)
    },
  },
  actions: taskActions(set, get),
}))

/**
 * The presence of a key holds a run back, whatever its value. The order of the waiting list is
 * kept.
 */
export const readyTasks = ({ waitingTasks, heldUpTasks }: TaskData = useTaskStore.getState()) =>
  waitingTasks.filter(({ id }) => !(id in heldUpTasks))

/** A media has one task at most, whichever of its runs that is. */
export function taskStateOfMedia(mediaId: number, tasks: TaskData = useTaskStore.getState()) {
  if (tasks.runningTasks.some((run) => run.mediaId === mediaId)) return 'running'
  return tasks.waitingTasks.some((run) => run.mediaId === mediaId) ? 'waiting' : undefined
}

/**
 * The loose comparison catches null and undefined but lets 0 through as an ordinary id.
 */
const valueFor = <Value>(values: ByRunId<Value>, runId: RunId) => (runId == null ? undefined : values[runId])
/**
 * 0 counts as under way, while 100 and a missing entry do not. A run at 100 can thus still be in
 * runningTasks and yet not be reported as in progress.
 */
const isUnderWay = (progress?: number) => progress !== undefined && progress !== 100

/** @public */
export const useTaskActionsSelector = () => useTaskStore((store) => store.actions)
/**
 * The selector builds a new object on each call; useShallow compares its fields, so only a changed
 * list causes a redraw. The computed object stays the same one throughout.
 */
export const useTaskDataSelector = () =>
  useTaskStore(useShallow(({ waitingTasks, runningTasks, computed }) => ({ waitingTasks, runningTasks, computed })))
/** @public */
export const useTaskRunningInfoSelector = () =>
  useTaskStore(
    useShallow(({ runningTaskSegment, runningTaskProgress }) => ({ runningTaskSegment, runningTaskProgress })),
  )
export const useTaskProgressSelector = (runId: RunId) =>
  useTaskStore((store) => valueFor(store.runningTaskProgress, runId))
export const useTaskStageSelector = (runId: RunId) =>
  useTaskStore((store) => valueFor(store.runningTaskStage, runId) ?? null)

/**
 * Two lists are the same when start, stop and text agree throughout. A change to another property
 * of a segment does not count as news.
 */
export const useSegmentsByRunId = (runId: RunId) =>
  useStableSelector(
    useTaskStore,
    (store) => valueFor(store.runningTaskSegment, runId),
    (last, next) =>
      Boolean(
        last && next && isSameList(last, next, (a, b) => a.start === b.start && a.stop === b.stop && a.text === b.text),
      ),
  )

/** Changes only with one of the flags or the number of segments. @public */
export function useTaskRunningStatusSelector(runId: RunId) {
  // Segments are compared by number alone, so corrected text in a list of equal length goes
  // unnoticed here. Use useSegmentsByRunId to follow the text.
  return useStableSelector(
    useTaskStore,
    (store) => ({
      runId,
      isInWaiting: store.waitingTasks.some(({ id }) => id === runId),
      isInProgress: isUnderWay(valueFor(store.runningTaskProgress, runId)),
      runningTaskSegments: valueFor(store.runningTaskSegment, runId) ?? null,
    }),
    (a, b) =>
      a.runId === b.runId &&
      a.isInWaiting === b.isInWaiting &&
      a.isInProgress === b.isInProgress &&
      a.runningTaskSegments?.length === b.runningTaskSegments?.length,
  )
}

/** Redraws its screen on news of any run. A row of a long list takes the hooks for one run instead. @public */
export function useTaskSelectors() {
  // Segments are left out of the watched state, so new text does not redraw every user of this
  // hook.
  const tasks = useTaskStore(useShallow(({ runningTaskSegment, ...watched }) => watched))
  return useMemo(() => {
    // Positions start at 1. A run that is not found gives -1 + 1 = 0, which becomes undefined.
    const waitingPositionByRunId = (runId: RunId) =>
      tasks.waitingTasks.findIndex(({ id }) => id === runId) + 1 || undefined
    // segmentsByRunId is itself a hook and must follow the rules of hooks, so not in a condition
    // or a callback. The others are plain lookups in the state of this render.
    return {
      segmentsByRunId: useSegmentsByRunId,
      progressByRunId: (runId: RunId) => valueFor(tasks.runningTaskProgress, runId),
      stageByRunId: (runId: RunId) => valueFor(tasks.runningTaskStage, runId),
      stageMessageKeyByRunId: (runId: RunId) => valueFor(tasks.runningTaskStageMessageKey, runId),
      stageMessageParamsByRunId: (runId: RunId) => valueFor(tasks.runningTaskStageMessageParams, runId),
      segmentationModeByRunId: (runId: RunId) => valueFor(tasks.runningTaskSegmentationMode, runId),
      effectiveProcessorsByRunId: (runId: RunId) => valueFor(tasks.runningTaskEffectiveProcessors, runId),
      waitingPositionByRunId,
      isWaiting: (runId: RunId) => waitingPositionByRunId(runId) !== undefined,
      isRunning: (runId: RunId) => isUnderWay(valueFor(tasks.runningTaskProgress, runId)),
    }
  }, [tasks])
}
