/*
 * Keeps the files of the batch dialog and the actions that change them. Gathering files and
 * starting them are done in other modules, which get the same set and get and so work on this one
 * state. The actions here handle selection, removal and parameters; they replace the files array
 * instead of altering it, so subscribers notice. Closing resets the batch but not the concurrency
 * setting.
 */
import {
  BATCH_MESSAGES,
  type BatchData,
  type GetBatch,
  noBatch,
  type SetBatch,
} from '@renderer/features/batch/batch-data'
import { type BatchTranscribeFile, isCustomParams, withParamsOf } from '@renderer/features/batch/batch-files'
import {
  clampConcurrency,
  configuredConcurrency,
  gatheringActions,
  MAX_CONCURRENT_LIMIT,
} from '@renderer/features/batch/gathering-actions'
import { startBatchTranscription } from '@renderer/features/batch/start-batch'
import { useConfigStore } from '@renderer/store/config.store'
import { sendSuccess } from '@renderer/utils/notification'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

function batchActions(set: SetBatch, get: GetBatch) {
  const fileById = (id: string) => get().files.find((file) => file.id === id)
  // A change that returns the same object leaves that file untouched.
  const changeFiles = (change: (file: BatchTranscribeFile) => BatchTranscribeFile) =>
    set({ files: get().files.map(change) })

  /** The selection moves on to the file that takes the removed one's place. */
  function removeFile(id: string | null): void {
    const index = get().files.findIndex((file) => file.id === id)
    if (index < 0) return
    const files = get().files.toSpliced(index, 1)
    // With a, b, c and b removed, index 1 now holds c. Removing c next leaves nothing at index 1,
    // so the last file, a, is taken; after a there is none and the selection is null.
    const successor = (files[index] ?? files.at(-1))?.id ?? null
    set(get().selectedFileId === id ? { files, selectedFileId: successor } : { files })
  }

  return {
    ...gatheringActions(set, get),
    startBatchTranscription: () => startBatchTranscription(set, get),
    closeModal: () => set(noBatch),
    selectFile: (selectedFileId: string) => set({ selectedFileId }),
    removeFile,
    removeSelectedFiles: () => removeFile(get().selectedFileId),

    updateFileParams(id: string, params: BatchTranscribeFile['params'], isValid = true): void {
      const status = isValid ? 'configured' : 'error'
      // hasCustomParams is worked out again on each update, so setting the values back to the
      // defaults clears it.
      changeFiles((file) =>
        file.id === id ? { ...file, params, status, hasCustomParams: isCustomParams(params) } : file,
      )
    },

    /** Files that have parameters of their own keep them. */
    setAsDefault(id: string): void {
      const source = fileById(id)
      if (!source) return
      // Receivers keep hasCustomParams false, so a later call can overwrite them again;
      // applyToAllFiles sets it to true instead.
      changeFiles((file) => (file === source || file.hasCustomParams ? file : withParamsOf(source, file)))
      sendSuccess(BATCH_MESSAGES.paramsApplied, { variant: 'hud' })
    },

    applyToAllFiles(id: string): void {
      const source = fileById(id)
      if (source)
        changeFiles((file) => (file === source ? file : { ...withParamsOf(source, file), hasCustomParams: true }))
    },

    updateConcurrentSetting(count: number): void {
      set({ currentConcurrentSetting: clampConcurrency(count) })
      // Saves the clamped number by reading it back from the state. Nothing waits for the saving.
      void useConfigStore.getState().actions.setDefaultBatchConcurrentLimit(get().currentConcurrentSetting)
    },
  }
}

/** The files of one batch, each with its own parameters, from their choosing until they wait in the task queue. */
export const useBatchTranscribeStore = create<BatchData & { actions: ReturnType<typeof batchActions> }>()(
  (set, get) => ({
    ...noBatch,
    maxConcurrentLimit: MAX_CONCURRENT_LIMIT,
    currentConcurrentSetting: configuredConcurrency(),
    actions: batchActions(set, get),
  }),
)

/**
 * The rest pattern builds a new object on each call. useShallow compares its fields; without it
 * every selection would look like a change.
 */
export const useBatchTranscribeData = () => useBatchTranscribeStore(useShallow(({ actions, ...data }) => data))
export const useBatchTranscribeActions = () => useBatchTranscribeStore((store) => store.actions)
