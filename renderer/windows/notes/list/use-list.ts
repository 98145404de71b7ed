import { type MediaSortBy, useMediaListSelector } from '@renderer/store/media.store'
import type { LightMedia } from '@shared/types/records'
import { useMemo } from 'react'

const collator = new Intl.Collator()

/** Stored times are ISO text in UTC, which sorts as the times do and needs no parsing. */
const newestFirst = (a: string, b: string) => (a === b ? 0 : a < b ? 1 : -1)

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
    const wanted = searchListVal.toLowerCase()
    return wanted ? sorted.filter(({ name }) => name.toLowerCase().includes(wanted)) : sorted
  }, [sorted, searchListVal])
  return { filteredHistory, isAllEmpty: mediaList.length === 0 }
}
