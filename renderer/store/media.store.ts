import { CONFIG } from '@renderer/config/config'
import { hasNoteFile } from '@renderer/utils/ensure-file-exists'
import { SearchStringType } from '@shared/types/enums'
import {
  displayedSegments,
  displayedTranslation,
  type LightMedia,
  type RunHistory,
  type TranslationLines,
} from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { loadingActions } from './media/loading-actions'
import {
  type GetMedia,
  type MediaData,
  type MediaFileStatus,
  type MediaFilteredType,
  type MediaSearch,
  type MediaSortBy,
  noMedia,
  type SetMedia,
} from './media/media-data'
import { runActions } from './media/run-actions'
import { applySpeakerDiarizationToSegments } from './media/speakers'
import { isSameList, useStableSelector } from './use-stable-selector'
import { without } from './without'

export type { MediaFileStatus, MediaFilteredType, MediaSearch, MediaSortBy } from './media/media-data'
export { applySpeakerDiarizationToSegments, extractSpeakerIndex, formatSpeakerBadgeLabel } from './media/speakers'

export interface MediaStore extends MediaData {
  computed: { readonly idNameMap: Record<number, string> }
  actions: ReturnType<typeof mediaActions>
}

function mediaActions(set: SetMedia, get: GetMedia) {
  async function refreshMediaFileStatus(mediaId: number, filePath: string): Promise<MediaFileStatus> {
    const status = { exists: await hasNoteFile(mediaId, filePath), filePath, checkedAt: Date.now() }
    set({ mediaFileStatusMap: { ...get().mediaFileStatusMap, [mediaId]: status } })
    return status
  }

  return {
    ...loadingActions(set, get),
    ...runActions(set, get),
    setSearchListVal: (searchListVal: string) => set({ searchListVal }),
    setSearch: (changes: Partial<MediaSearch>) => set({ search: { ...get().search, ...changes } }),
    setFilteredType: (mediaFilteredType: MediaFilteredType) => set({ mediaFilteredType }),
    /** Shows this type, unless all are shown: to leave "All" would hide the notes of other types. */
    includeType: (type: MediaFilteredType) => set(get().mediaFilteredType === 'all' ? {} : { mediaFilteredType: type }),
    setSortBy: (mediaSortBy: MediaSortBy) => set({ mediaSortBy }),
    toggleEditing: (isEditing?: boolean) => set({ isEditing: isEditing ?? !get().isEditing }),

    refreshMediaFileStatus,
    /** A file once found missing is looked for every time, so that its return is seen at once. */
    async checkMediaFileStatus(mediaId: number, filePath: string): Promise<MediaFileStatus> {
      const cached = get().mediaFileStatusMap[mediaId]
      return cached?.exists && cached.filePath === filePath ? cached : refreshMediaFileStatus(mediaId, filePath)
    },
    clearMediaFileStatus: (mediaId: number) => set({ mediaFileStatusMap: without(get().mediaFileStatusMap, mediaId) }),

    startDetectingLanguage: (mediaId: number) =>
      set({ detectingLanguageMediaIds: new Set(get().detectingLanguageMediaIds).add(mediaId) }),
    stopDetectingLanguage: (mediaId: number) =>
      set({ detectingLanguageMediaIds: new Set([...get().detectingLanguageMediaIds].filter((id) => id !== mediaId)) }),
  }
}

/** Selectors run on every change of the store, so whatever walks a long list is worked out once for each list. */
function rememberLast<Inputs extends unknown[], Result>(derive: (...inputs: Inputs) => Result) {
  let last: { inputs: Inputs; result: Result } | undefined
  return (...inputs: Inputs): Result => {
    if (!last?.inputs.every((input, index) => input === inputs[index])) last = { inputs, result: derive(...inputs) }
    return last.result
  }
}

const namesById = rememberLast((list: LightMedia[]) => Object.fromEntries(list.map(({ id, name }) => [id, name])))
const ofType = rememberLast((list: LightMedia[], type: MediaFilteredType) =>
  type === 'all' ? list : list.filter(({ fileType }) => fileType === type),
)
const withSpeakers = rememberLast(applySpeakerDiarizationToSegments)

/** The window's copy of the current space's notes. Every change is written to the database first. */
export const useMediaStore = create<MediaStore>()((set, get) => ({
  ...noMedia,
  computed: {
    get idNameMap() {
      return namesById(get().mediaList)
    },
  },
  actions: mediaActions(set, get),
}))

const NO_SEGMENTS: Segment[] = []
const NO_LINES: TranslationLines = []

const currentRun = ({ media }: MediaData): RunHistory | null => media?.currentRunHistory ?? null
/**
 * A live session that was never translated has an empty line for each of its own: that is no translation. One whose lines
 * the user has emptied still is.
 */
const translationOf = rememberLast((run: RunHistory | null) => {
  const lines = run && displayedTranslation(run)
  return lines?.some((line) => line || (line === '' && run?.translationMeta)) ? lines : NO_LINES
})

/** The current run's translation, beside its segments. */
export const selectDisplayedTranslation = (state: MediaData) => translationOf(currentRun(state))

/** The current run's edited or recognised segments, with their speakers. */
export function selectDisplayedSegments(state: MediaData): Segment[] {
  const run = currentRun(state)
  return run ? withSpeakers(displayedSegments(run) ?? NO_SEGMENTS, run.speakerDiarizationResult) : NO_SEGMENTS
}

export function createMediaListData(state: MediaData) {
  const { media, mediaList, searchListVal, mediaFilteredType, mediaSortBy, mediaListLoadState } = state
  const mediaListFiltered = ofType(mediaList, mediaFilteredType)
  return { media, mediaList, searchListVal, mediaListFiltered, mediaFilteredType, mediaSortBy, mediaListLoadState }
}

export const createMediaTranscriptionData = (state: MediaData) => ({
  media: state.media,
  currentRunHistory: currentRun(state),
})

export const createMediaSegmentsData = (state: MediaData) => ({
  media: state.media,
  segments: selectDisplayedSegments(state),
  translateSegments: selectDisplayedTranslation(state),
  isEditing: state.isEditing,
})

export const createSearchSegmentData = ({ search, actions }: MediaStore) => ({
  ...search,
  caseSensitive: search.searchType?.includes(SearchStringType.CaseSensitive) ?? false,
  setSearch: actions.setSearch,
})

export const useMediaListSelector = () => useMediaStore(useShallow(createMediaListData))
/** @public */
export const useMediaTranscriptionSelector = () => useMediaStore(useShallow(createMediaTranscriptionData))
export const useMediaSegmentsSelector = () => useMediaStore(useShallow(createMediaSegmentsData))
export const useSearchSegmentSelector = () => useMediaStore(useShallow(createSearchSegmentData))
/** @public */
export const useMediaComputedSelector = () => useMediaStore((store) => store.computed)
export const useMediaActionsSelector = () => useMediaStore((store) => store.actions)
export const useIsEditingSelector = () => useMediaStore((store) => store.isEditing)
export const useCurrentRunHistoryIdSelector = () => useMediaStore(({ media }) => media?.currentRunHistoryId ?? null)
export const useLanguageDetectingSelector = (mediaId?: number) =>
  useMediaStore((store) => mediaId !== undefined && store.detectingLanguageMediaIds.has(mediaId))

export const useStableMediaSegmentsSelector = () =>
  useStableSelector(useMediaStore, selectDisplayedSegments, (last, next) =>
    isSameList(
      last,
      next,
      (a, b) => a.start === b.start && a.stop === b.stop && a.text === b.text && a.speaker === b.speaker,
    ),
  )

export const useTranslateSegmentsSelector = () =>
  useStableSelector(useMediaStore, selectDisplayedTranslation, (last, next) => isSameList(last, next, Object.is))

/** Changes only with the note or its choice of run: a new name or an edit is not seen here. */
export const useCurrentMediaSelector = () =>
  useStableSelector(
    useMediaStore,
    (store) => store.media,
    (a, b) => a?.id === b?.id && a?.currentRunHistoryId === b?.currentRunHistoryId,
  )

/** Changes only when another run becomes the current one. */
export const useCurrentRunHistorySelector = () =>
  useStableSelector(useMediaStore, currentRun, (a, b) => a?.id === b?.id)

/** With a path, a status that was taken for another path counts as none. */
export const useMediaFileStatusSelector = (mediaId?: number | null, filePath?: string) =>
  useStableSelector(
    useMediaStore,
    ({ mediaFileStatusMap }) => {
      const status = mediaId ? mediaFileStatusMap[mediaId] : undefined
      return filePath && status?.filePath !== filePath ? undefined : status
    },
    (a, b) => a?.exists === b?.exists && a?.filePath === b?.filePath && a?.checkedAt === b?.checkedAt,
  )

export const useIsVideoFileSelector = () =>
  useMediaStore(({ media }) => {
    if (!media) return false
    return media.isVideo || (CONFIG?.supportMediaFile.video.some((ending) => media.filePath.endsWith(ending)) ?? false)
  })
