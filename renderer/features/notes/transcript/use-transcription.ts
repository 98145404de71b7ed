/*
 * Brings together from several stores what the transcript views show. The id of the current run is
 * the key into the task store's records, and a run with live segments there shows those in place
 * of the stored ones. The highlight is searched in whichever rows were chosen, so index and rows
 * belong together. Small hooks are combined into one bundle each for the preview, the editor and
 * the header, while the read functions take a snapshot without subscribing.
 */
import { useConfigStore } from '@renderer/store/config.store'
import {
  selectDisplayedSegments,
  selectDisplayedTranslation,
  useCurrentMediaSelector,
  useCurrentRunHistorySelector,
  useIsEditingSelector,
  useIsVideoFileSelector,
  useMediaStore,
  useStableMediaSegmentsSelector,
  useTranslateSegmentsSelector,
} from '@renderer/store/media.store'
import { usePlayingProgressByMediaIdSelector } from '@renderer/store/play.store'
import { readyTasks, useSegmentsByRunId, useTaskStore } from '@renderer/store/tasks.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { TranscriptionDisplayMode } from '@shared/types/enums'
import type { Segment } from '@shared/types/segment'
import { useShallow } from 'zustand/react/shallow'
import { findHighlightIndexBinary, useProgressWithDebounce } from './highlight'

// What the parts of the transcript panel must agree on: which rows are shown, how the run stands, which row is current.

/** 1.15 s times 100 is 114.999…, which would mark the row before the one that was sought. In hundredths of a second. */
const ROUNDING_ALLOWANCE = 0.001

/** No run has the id 0. */
const useRunId = () => useMediaStore(({ media }) => media?.currentRunHistory?.id ?? 0)
/**
 * An empty live list counts as none, so a run that has yielded no row yet keeps its stored rows on
 * screen.
 */
const liveOrStored = (live: Segment[] | undefined, stored: Segment[]) => (live?.length ? live : stored)

export const useTranslationDisplay = () => useTranslationStore((store) => store.translationDisplay)

/** For actions: the rows on screen at this moment. */
export function readShownSegments(): Segment[] {
  // getState does not subscribe, so this may run in an event handler. The result does not follow
  // later changes: call it anew for each action.
  const state = useMediaStore.getState()
  // Without a current run the key is 0, the lookup gives undefined and the stored rows are used.
  const live = useTaskStore.getState().runningTaskSegment[state.media?.currentRunHistory?.id ?? 0]
  return liveOrStored(live, selectDisplayedSegments(state))
}

/** And what stands below them. */
export const readShownTranslation = () => selectDisplayedTranslation(useMediaStore.getState())

/** Both records change only with their identity: read texts and names elsewhere. */
export function useTranscriptionBase() {
  return { media: useCurrentMediaSelector(), currentRunHistory: useCurrentRunHistorySelector() }
}

/**
 * Both sources are returned beside the chosen rows, so that a caller can tell live rows from
 * stored ones, as the preview does to judge their order.
 */
export function useTranscriptionSegments() {
  const audioSegments = useStableMediaSegmentsSelector()
  const runningTaskSegments = useSegmentsByRunId(useRunId())
  return { segments: liveOrStored(runningTaskSegments, audioSegments), audioSegments, runningTaskSegments }
}

export function useTranscriptionRunningStatus() {
  const runId = useRunId()
  // The selector builds a new object on each call. useShallow compares the fields and keeps the
  // former object when none differs; without it every change in the task store would look like a
  // new status.
  return useTaskStore(
    useShallow((tasks) => {
      // No progress is not the same as 0: at 0 or 99 the run is in progress, at undefined or 100
      // it is not.
      const currProgress = tasks.runningTaskProgress[runId]
      return {
        isInProgress: currProgress !== undefined && currProgress !== 100,
        isInWaiting: tasks.waitingTasks.some(({ id }) => id === runId),
        currProgress,
        currStage: tasks.runningTaskStage[runId],
        currStageMessageKey: tasks.runningTaskStageMessageKey[runId],
        currStageMessageParams: tasks.runningTaskStageMessageParams[runId],
      }
    }),
  )
}

export function useTranscriptionHighlight() {
  const { segments } = useTranscriptionSegments()
  const currentProgress = usePlayingProgressByMediaIdSelector(useCurrentMediaSelector()?.id ?? 0)
  const debouncedProgress = useProgressWithDebounce(currentProgress)
  // Progress is in seconds, the search in hundredths. At 1.15 s the sum is just above 115, so a
  // row that starts at 115 is already the current one.
  const highlightIndex = findHighlightIndexBinary(segments, debouncedProgress * 100 + ROUNDING_ALLOWANCE)
  // The index follows the debounced progress and may therefore trail currentProgress for a moment.
  return { highlightIndex, currentProgress, debouncedProgress }
}

export function useTranscriptionUI() {
  return {
    isEditing: useIsEditingSelector(),
    isVideoFile: useIsVideoFileSelector(),
    isDisplayVideo: useConfigStore(
      (config) => config.transcriptionDisplayMode === TranscriptionDisplayMode.TranscriptAndVideo,
    ),
    translateSegments: useTranslateSegmentsSelector(),
  }
}

export function useTranscriptionForPreview() {
  const runId = useRunId()
  const { segments, runningTaskSegments } = useTranscriptionSegments()
  const processors = useTaskStore((tasks) => tasks.runningTaskEffectiveProcessors[runId] ?? 1)
  // waitingPosition counts from 1: the first ready task gives 0 + 1, while a run that is not among
  // them gives -1 + 1 = 0, which becomes undefined. The order counts as unstable only while live
  // rows are shown and more than one processor is recorded; with none recorded, 1 is assumed.
  return {
    ...useTranscriptionRunningStatus(),
    segments,
    highlightIndex: useTranscriptionHighlight().highlightIndex,
    translateSegments: useTranslateSegmentsSelector(),
    translationDisplay: useTranslationDisplay(),
    waitingPosition: useTaskStore((tasks) => readyTasks(tasks).findIndex(({ id }) => id === runId) + 1 || undefined),
    waitsFor: useTaskStore((tasks) => tasks.heldUpTasks[runId]),
    isStreamingOrderUnstable: Boolean(runningTaskSegments?.length) && processors > 1,
  }
}

export function useTranscriptionForEditing() {
  return {
    currentRunHistory: useCurrentRunHistorySelector(),
    segments: useTranscriptionSegments().segments,
    highlightIndex: useTranscriptionHighlight().highlightIndex,
    isInProgress: useTranscriptionRunningStatus().isInProgress,
    translateSegments: useTranslateSegmentsSelector(),
  }
}

export function useTranscriptionForHeader() {
  const { isInProgress, isInWaiting, currProgress } = useTranscriptionRunningStatus()
  const { segments } = useTranscriptionSegments()
  return { ...useTranscriptionBase(), ...useTranscriptionUI(), segments, isInProgress, isInWaiting, currProgress }
}
