import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

/** The layout of the note page, whose parts move when it changes. */
interface AnimationStore {
  /** While the note page's media list is closed, the note side panel takes its place. */
  mediaListState: 'opened' | 'closed'
  actions: {
    /** Toggles when called without a value. */
    setMediaListState(isOpen?: boolean): void
    focusNoteSide(): void
  }
}

export const useAnimationStore = create<AnimationStore>()((set, get) => ({
  mediaListState: 'opened',
  actions: {
    setMediaListState: (isOpen = get().mediaListState === 'closed') =>
      set({ mediaListState: isOpen ? 'opened' : 'closed' }),
    focusNoteSide: () => set({ mediaListState: 'closed' }),
  },
}))

export const useAnimationDataSelector = () => useAnimationStore(useShallow(({ actions, ...data }) => data))
export const useAnimationActionsSelector = () => useAnimationStore((store) => store.actions)
