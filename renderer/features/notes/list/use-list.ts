import { type MediaFilteredType, type MediaSortBy, useMediaListSelector } from '@renderer/store/media.store'
import { newestFirst } from '@renderer/utils/date'
import { AudioFileType } from '@shared/types/enums'
import type { LightMedia } from '@shared/types/records'
import { searchable } from '@shared/utils/searchable'
import { useMemo } from 'react'

const collator = new Intl.Collator()

/** Opening a file's note from elsewhere narrows the list to files, also where the list has no tabs to say so. */
export const isAllOrFiles = (kind: MediaFilteredType) => kind === 'all' || kind === AudioFileType.File

/** In the order of the sort menu. */
export const sortCompareFns: Record<MediaSortBy, (a: LightMedia, b: LightMedia) => number> = {
  updatedAt: (a, b) => newestFirst(a.updatedAt, b.updatedAt),
  createdAt: (a, b) => newestFirst(a.createdAt, b.createdAt),
  name: (a, b) => collator.compare(a.name, b.name),
  duration: (a, b) => b.fileDuration - a.fileDuration,
  transcribeCount: (a, b) => b.runHistoryNumber - a.runHistoryNumber,
}

/** Sorting comes first, so that a keystroke in the search box costs one pass over the names and no more. */
export function useList() {
  const { mediaList, mediaListFiltered, searchListVal, mediaSortBy } = useMediaListSelector()
  const sorted = useMemo(
    () => mediaListFiltered.toSorted(sortCompareFns[mediaSortBy]),
    [mediaListFiltered, mediaSortBy],
  )
  const filteredHistory = useMemo(() => {
    const wanted = searchable(searchListVal)
    return wanted ? sorted.filter(({ name }) => searchable(name).includes(wanted)) : sorted
  }, [sorted, searchListVal])
  return { filteredHistory, isAllEmpty: mediaList.length === 0 }
}
