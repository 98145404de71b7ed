import type { AudioFileType, SearchStringType } from '@shared/types/enums'
import type { LightMedia, Media } from '@shared/types/records'

export type MediaFilteredType = 'all' | AudioFileType

/** The element around what is written beside a transcript. Its feature bears it, and the store looks for it. */
export const NOTE_SIDE_ID = 'note-side'

export interface MediaFileStatus {
  exists: boolean
  filePath: string
  /** Milliseconds since the epoch. */
  checkedAt: number
}

export interface MediaSearch {
  searchKeyword: string
  replaceKeyword: string
  searchType: SearchStringType[]
  searchTotal: number
  /** The segment that holds the current match, or -1. */
  searchHighlightRow: number
  /** The current match among all matches, from 0, or -1. */
  searchHighlightIndex: number
}

export interface MediaData {
  searchListVal: string
  mediaList: LightMedia[]
  mediaFilteredType: MediaFilteredType
  /** The list sorts; the store only keeps the choice. */
  mediaSortBy: MediaSortBy
  mediaListLoadState: 'idle' | 'loading' | 'loaded'
  /** The current space's list never arrived: `mediaList` is empty, or still that of the space before. */
  isListUnavailable: boolean
  isEditing: boolean
  /** The note on screen, always in its full form. */
  media: Media | null
  detectingLanguageMediaIds: ReadonlySet<number>
  mediaFileStatusMap: Partial<Record<number, MediaFileStatus>>
  search: MediaSearch
}

export type MediaSortBy = 'updatedAt' | 'createdAt' | 'name' | 'duration' | 'transcribeCount'

export const noMedia: MediaData = {
  searchListVal: '',
  mediaList: [],
  mediaFilteredType: 'all',
  mediaSortBy: 'updatedAt',
  mediaListLoadState: 'idle',
  isListUnavailable: false,
  isEditing: false,
  media: null,
  detectingLanguageMediaIds: new Set(),
  mediaFileStatusMap: {},
  search: {
    searchKeyword: '',
    replaceKeyword: '',
    searchType: [],
    searchTotal: 0,
    searchHighlightRow: -1,
    searchHighlightIndex: -1,
  },
}

export type SetMedia = (changes: Partial<MediaData>) => void
export type GetMedia = () => MediaData
