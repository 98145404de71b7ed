import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { savedAs } from './persistence'

interface TranslationStore {
  /** Whether a run's translation is shown beside its transcript. */
  translationDisplay: boolean
  actions: { toggleTranslationDisplay(isShown?: boolean): void }
}

export const useTranslationStore = create<TranslationStore>()(
  persist(
    (set, get): TranslationStore => ({
      translationDisplay: true,
      actions: {
        toggleTranslationDisplay: (isShown) => set({ translationDisplay: isShown ?? !get().translationDisplay }),
      },
    }),
    savedAs<TranslationStore>('translation-storage'),
  ),
)
