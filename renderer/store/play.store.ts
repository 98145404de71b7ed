/*
 * Holds what the player is doing now, together with the volume and the position reached in each
 * media. Volume and positions are saved in local storage and checked when they are loaded; the
 * rest starts afresh with every page. Positions are kept under the media id as a string, and the
 * selectors at the end let a view follow a single media.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { isVolume } from '@renderer/services/playback/volume'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { useMediaStore } from './media.store'
import { type SavedRecord, savedAs } from './persistence'

export type PlaybackMediaId = number | string

export interface UserSeek {
  mediaId: PlaybackMediaId
  /** Grows with every seek, so that a view can respond to each exactly once. */
  token: number
  /**
   * Wall-clock milliseconds of the moment of the seek, not a position in the media.
   */
  at: number
}

interface PlayStore {
  activeMediaId: PlaybackMediaId | null
  isPlaying: boolean
  isReady: boolean
  playbackError: string | null
  lastUserSeek: UserSeek | null
  playingVolume: number
  /** Seconds by media key. */
  playingProgress: Record<string, number>
  actions: {
    setActiveMediaId(mediaId: PlaybackMediaId | null): void
    setIsPlaying(isPlaying: boolean): void
    setIsReady(isReady: boolean): void
    setPlaybackError(message: string | null): void
    recordUserSeek(mediaId: PlaybackMediaId): void
    /** Without a media id, of the note that is open. */
    setPlayingProgress(seconds: number, mediaId?: PlaybackMediaId): void
    setPlayingVolume(volume: number): void
  }
}

/**
 * Object keys are strings, so 7 and '7' share one position.
 */
export const toPlaybackMediaKey = (mediaId: PlaybackMediaId): string => String(mediaId)

/**
 * Runs before the field checks, which only see that the whole map is an object. Of `{ "7": 12.5,
 * "8": null }` only the entry for 7 stays; a map that is missing or no record becomes empty.
 */
function dropDamagedPositions(saved: SavedRecord): SavedRecord {
  const positions = Object.entries(isRecord(saved.playingProgress) ? saved.playingProgress : {})
  return { ...saved, playingProgress: Object.fromEntries(positions.filter(([, seconds]) => Number.isFinite(seconds))) }
}

export const usePlayStore = create<PlayStore>()(
  persist(
    (set, get): PlayStore => ({
      activeMediaId: null,
      isPlaying: false,
      isReady: false,
      playbackError: null,
      lastUserSeek: null,
      playingVolume: 0.5,
      playingProgress: {},
      actions: {
        setActiveMediaId: (activeMediaId) => set({ activeMediaId }),
        setIsPlaying(isPlaying) {
          set({ isPlaying })
          OBS_LOGGER.debug({
            event: 'playback.state.update',
            message: 'Playback state updated',
            context: { isPlaying },
          })
        },
        setIsReady: (isReady) => set({ isReady }),
        setPlaybackError: (playbackError) => set({ playbackError }),
        // The counter is shared by all media: a first seek gets 1, and the next gets 2 even in
        // another media.
        recordUserSeek: (mediaId) =>
          set({ lastUserSeek: { mediaId, token: (get().lastUserSeek?.token ?? 0) + 1, at: Date.now() } }),
        // The default is worked out at each call, so it follows the note that is open at that
        // moment. With no note open the id stays undefined and nothing is stored.
        setPlayingProgress(seconds, mediaId = useMediaStore.getState().media?.id) {
          if (mediaId === undefined) return
          // The map must be a new object. The storage compares fields by identity and would skip
          // the write if this one were changed in place.
          set({ playingProgress: { ...get().playingProgress, [toPlaybackMediaKey(mediaId)]: seconds } })
        },
        setPlayingVolume: (playingVolume) => set({ playingVolume }),
      },
    }),
    savedAs<PlayStore>('play-storage', {
      transient: ['activeMediaId', 'isPlaying', 'isReady', 'playbackError', 'lastUserSeek'],
      checks: { playingVolume: isVolume },
      repair: dropDamagedPositions,
    }),
  ),
)

/** @public */
export const usePlayDataSelector = () => usePlayStore(useShallow(({ actions, ...data }) => data))

/**
 * A media without a stored position starts at 0. As the result is a plain number, a view renders
 * again only when its own position changes.
 */
export const usePlayingProgressByMediaIdSelector = (mediaId: PlaybackMediaId) =>
  usePlayStore((store) => store.playingProgress[toPlaybackMediaKey(mediaId)] ?? 0)

/**
 * Ids are compared without conversion, so a view must pass the same type that was recorded.
 */
export const useLatestUserSeekByMediaIdSelector = (mediaId: PlaybackMediaId) =>
  usePlayStore(({ lastUserSeek }) => (lastUserSeek?.mediaId === mediaId ? lastUserSeek : null))
