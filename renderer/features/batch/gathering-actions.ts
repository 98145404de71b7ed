/*
 * Brings paths into the batch, either by opening the dialog with them or by adding them to the
 * batch at hand. Both actions check the files, leave out duplicates, make records of the rest and
 * write those through set. The checks take time, so the state is read again with get afterwards,
 * and batchId tells whether the batch is still the one that the action began with. Every early
 * return and every failure ends the logged operation with a status of its own.
 */
import { dialogIsFree } from '@renderer/components/dialog/question'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { observeOperation } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { sendError, sendLoading, sendWarning, updateNotification } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { BATCH_MESSAGES, endAsFailed, type GetBatch, type SetBatch, warnOfFailedFiles } from './batch-data'
import { makeBatchFile } from './batch-files'
import { findDuplicates, type ValidFile, validateBatchFiles } from './file-checks'

export const MAX_CONCURRENT_LIMIT = 10

/**
 * The fallback turns 0 and NaN into 1 before the bounds apply; NaN would otherwise pass through
 * both Math calls. So 0 and -3 give 1, and 25 gives 10. A fraction such as 2.5 is not rounded.
 */
export const clampConcurrency = (count: number) => Math.min(MAX_CONCURRENT_LIMIT, Math.max(1, count || 1))
/**
 * Reads the store at the time of the call, so a changed setting counts from the next call on.
 */
export const configuredConcurrency = () => clampConcurrency(useConfigStore.getState().defaultBatchConcurrentLimit)

/**
 * Hands the rejected files to the warning here, so callers deal only with valid ones. An empty
 * answer means that no file passed.
 */
async function usableFiles(paths: string[]): Promise<ValidFile[]> {
  const { validFiles, invalidFiles } = await validateBatchFiles(paths)
  warnOfFailedFiles(invalidFiles)
  return validFiles
}

/** Makes a record for the first file of each wanted path, and says how many files were left out. */
function recordsFor(files: ValidFile[], wantedPaths: Iterable<string>) {
  const wanted = new Set(wantedPaths)
  // Set.delete answers true only the first time a path is found, so one call both tests a path and
  // uses it up. For files a, a, b with a and b wanted, the second a fails the test: two records,
  // and a count of 1 below.
  const records = files.filter(({ filePath }) => wanted.delete(filePath)).map(makeBatchFile)
  // Counts repeats as well as files whose path was not wanted, so callers can leave a path out of
  // wantedPaths and still have it reported.
  const count = files.length - records.length
  if (count > 0) sendWarning(i18nT(BATCH_MESSAGES.duplicatesFound, { count }))
  return records
}

export function gatheringActions(set: SetBatch, get: GetBatch) {
  return {
    /** The dialog opens once the files are checked, and not at all when none can be transcribed. */
    openModal: (paths: string[]) =>
      observeOperation<void>({
        event: 'batch.transcribe.openModal',
        context: { fileCount: paths.length },
        handler: async (operation) => {
          if (paths.length === 0) {
            sendError(BATCH_MESSAGES.noFilesSelected)
            return operation.end({ status: 'cancel', message: 'No files selected' })
          }
          // Kept from before the first wait, to find out later whether another call has opened a
          // batch in the meantime.
          const { batchId: batchBefore } = get()
          const title = i18nT(BATCH_MESSAGES.preparingBatchTranscribe)
          const notice = sendLoading(BATCH_MESSAGES.processingFiles, { title })
          set({ isLoading: true, currentConcurrentSetting: configuredConcurrency() })
          try {
            const usable = await usableFiles(paths)
            if (usable.length === 0) {
              updateNotification(notice, BATCH_MESSAGES.allFilesInvalid, { title, toastType: 'error' })
              return operation.end({ status: 'fail', message: 'All files invalid' })
            }
            operation.addMessage('Files validated')
            // This compares contents, so a copy under another name is left out as well. The
            // records still follow the order of usable, because recordsFor filters that list.
            const { uniquePaths } = await findDuplicates(usable.map(({ filePath }) => filePath))
            // The state is read after this wait and not before it, since another call may open its
            // batch while this one waits.
            await dialogIsFree()
            // Files that were dropped after these may have been checked sooner.
            const { opened, ...open } = get()
            // True only for a batch that was opened while this call was checking. If the id is
            // still the one from the start, the call sets up a batch of its own, and its files
            // take the place of those in the state.
            const joinsOpenBatch = opened && open.batchId !== batchBefore
            const present = joinsOpenBatch ? open.files : []
            const known = new Set(present.map(({ filePath }) => filePath))
            const files = recordsFor(
              usable,
              [...uniquePaths].filter((path) => !known.has(path)),
            )
            // Joining keeps the id, the selection and the order of the open batch; the new files
            // go to the end.
            if (joinsOpenBatch) set({ files: [...present, ...files] })
            else {
              const batchId = crypto.randomUUID()
              // The fresh id is what lets work begun for an earlier batch notice that it is out of
              // date.
              set({ files, selectedFileId: files[0]?.id ?? null, batchId, opened: true })
            }
            const count = files.length
            trackAnalyticsEvent(ANALYTICS_EVENT.BATCH_TRANSCRIPTION_MODAL_OPENED, {
              file_count: paths.length,
              valid_file_count: usable.length,
              unique_file_count: count,
              invalid_file_count: paths.length - usable.length,
            })
            updateNotification(notice, i18nT(I18nKey.transcription.batchTranscribe.filesSelected, { count }), { title })
            operation.end({
              status: 'success',
              message: 'Batch transcription modal opened',
              context: { uniqueFileCount: count },
            })
          } catch (error) {
            updateNotification(notice, BATCH_MESSAGES.initializationFailed, { title, toastType: 'error' })
            endAsFailed(operation, 'Failed to open batch transcription modal', error)
            throw error
          } finally {
            set({ isLoading: false })
          }
        },
      }),

    /** Only equal paths count as duplicates here: whoever adds a copy on purpose gets it. */
    addFiles: (paths: string[]) =>
      observeOperation<void>({
        event: 'batch.transcribe.addFiles',
        context: { fileCount: paths.length },
        handler: async (operation) => {
          if (paths.length === 0) return operation.end({ status: 'cancel', message: 'No files to add' })
          const { batchId } = get()
          set({ isLoading: true })
          try {
            const usable = await usableFiles(paths)
            // Files that were checked for one batch must not land in another that has since taken
            // its place.
            if (get().batchId !== batchId) return operation.end({ status: 'cancel', message: 'The batch was closed' })
            // Read after the checks, so files added or removed in the meantime are taken into
            // account.
            const { files, selectedFileId } = get()
            const known = new Set(files.map(({ filePath }) => filePath))
            // Paths already in the batch are not wanted but still stand in usable, so the warning
            // counts them. Adding a and b to a batch that holds a gives one record and one
            // reported duplicate.
            const added = recordsFor(
              usable,
              paths.filter((path) => !known.has(path)),
            )
            if (!added[0]) return operation.end({ status: 'cancel', message: 'No valid files to add' })
            // An existing selection stays; the first added file is selected only if there was
            // none.
            set({ files: [...files, ...added], selectedFileId: selectedFileId ?? added[0].id })
            trackAnalyticsEvent(ANALYTICS_EVENT.BATCH_TRANSCRIPTION_FILES_ADDED, {
              requested_file_count: paths.length,
              added_file_count: added.length,
              invalid_file_count: paths.length - usable.length,
              skipped_duplicate_count: usable.length - added.length,
            })
            operation.end({
              status: 'success',
              message: 'Files added successfully',
              context: { addedCount: added.length },
            })
          } catch (error) {
            endAsFailed(operation, 'Failed to add files', error)
            throw error
          } finally {
            // Another batch may be loading by now, and its state is not this call's to clear.
            if (get().batchId === batchId) set({ isLoading: false })
          }
        },
      }),
  }
}
