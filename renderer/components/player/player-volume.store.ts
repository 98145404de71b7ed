/*
 * Keeps one volume for the whole window and persists it, starting at 1. Writes pass through
 * `clampVolume`, and `isVolume` is given to the persistence layer as the check for the stored
 * value.
 */
import { clampVolume, isVolume } from '@renderer/services/playback/volume'
import { savedAs } from '@renderer/store/persistence'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'

/** The volume of players whose owner gives none. */
interface PlayerVolumeStore {
  volume: number
  actions: { setVolume(volume: number): void }
}

export const usePlayerVolumeStore = create<PlayerVolumeStore>()(
  persist(
    (set): PlayerVolumeStore => ({
      volume: 1,
      actions: { setVolume: (volume) => set({ volume: clampVolume(volume) }) },
    }),
    savedAs<PlayerVolumeStore>('player-volume-storage', { checks: { volume: isVolume } }),
  ),
)

/**
 * The selector builds a new object at each call; the shallow comparison keeps an unchanged volume
 * from counting as a change.
 */
export const usePlayerVolumeData = () => usePlayerVolumeStore(useShallow(({ volume }) => ({ volume })))
export const usePlayerVolumeActions = () => usePlayerVolumeStore((store) => store.actions)
