/*
 * Keeps the starting parameters for transcriptions and the always-on-top flag, and saves both
 * under `whisper-storage`. Actions change the state through `set`, and the persist layer writes
 * each change out. On loading, `repair` first puts the saved parameters into shape. Components
 * read through the two hooks at the end, one for data and one for actions.
 */
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { defaultWhisperParams, normalizeWhisperParamsToV2 } from '@shared/constants/transcribe/whisper-params'
import type { TranscribeParams, WhisperOptions, WhisperTranscribeParamsV2 } from '@shared/types/whisper'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

interface WhisperStore {
  defaultParams: WhisperTranscribeParamsV2
  alwaysOnTop: boolean
  actions: {
    /** A nested block replaces the old one whole. The GPU switch is not touched: see `setDefaultUseGPU`. */
    setDefaultParams(patch: Partial<WhisperOptions>): void
    setDefaultUseGPU(isUseGPU: boolean): void
    toggleAlwaysOnTop(): void
  }
}

/** The parameters that every new file transcription starts from. */
export const whisperStore = create<WhisperStore>()(
  persist(
    (set): WhisperStore => ({
      defaultParams: normalizeWhisperParamsToV2(defaultWhisperParams),
      alwaysOnTop: false,
      actions: {
        // The order of the spreads decides: the patch overrides the old values, and the old switch
        // is put back last. With the switch off, a patch of `{ isUseGPU: true, maxContext: 7 }`
        // changes only `maxContext`.
        setDefaultParams: (patch) =>
          set(({ defaultParams: old }) => ({ defaultParams: { ...old, ...patch, isUseGPU: old.isUseGPU } })),
        setDefaultUseGPU: (isUseGPU) => set(({ defaultParams }) => ({ defaultParams: { ...defaultParams, isUseGPU } })),
        toggleAlwaysOnTop: () => set(({ alwaysOnTop }) => ({ alwaysOnTop: !alwaysOnTop })),
      },
    }),
    savedAs<WhisperStore>('whisper-storage', {
      // Other saved fields pass through untouched. Parameters that are not a record, such as
      // `'x'`, become `false` instead of reaching the normalizer, and the store then ends up with
      // its defaults.
      repair: ({ defaultParams, ...saved }) => ({
        ...saved,
        defaultParams:
          isRecord(defaultParams) && normalizeFileEngineParamsForStorage(defaultParams as unknown as TranscribeParams),
      }),
    }),
  ),
)

/**
 * The rest pattern builds a new object on each call, so without the shallow comparison every
 * result would count as changed.
 */
export const useWhisperDataSelector = () => whisperStore(useShallow(({ actions, ...data }) => data))
/**
 * The actions above never replace this object, so a component that uses only them does not render
 * again when the data changes.
 */
export const useWhisperActionsSelector = () => whisperStore((store) => store.actions)
