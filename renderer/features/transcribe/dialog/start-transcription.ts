import { jumpToMediaPage, startTask } from '@renderer/features/tasks/use-task'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { ensureFileExists } from '@renderer/utils/ensure-file-exists'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { sayFileIsUnreadable } from '@renderer/utils/unreadable-file'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { AudioFileType } from '@shared/types/enums'
import type { MediaRow } from '@shared/types/records'
import type { TranscribeFormValues } from '../values/form-values'
import { checkModelFileExists } from '../values/model-files'
import { assembleFileTranscribeRunHistoryParams } from '../values/run-params'

/** Lives as long as one opening of the dialog, so that confirming again does not add the file a second time. */
export interface Attempt {
  fileType: AudioFileType
  existing?: MediaRow
  created?: MediaRow
}

async function addToLibrary({ name, file }: TranscribeFormValues, attempt: Attempt): Promise<MediaRow> {
  const spaceId = useSpaceStore.getState().actions.getCurrentSpaceId()
  const media = { name, filePath: file, fileType: attempt.fileType, spaceId }
  // The run waits for its sound, and can be stopped meanwhile.
  attempt.created ??= await ipcDB.media.addOne({ ...media, deferWavCache: true })
  if (attempt.created.name !== name) {
    await ipcDB.media.updateName(attempt.created.id, name)
    attempt.created = { ...attempt.created, name }
  }
  return attempt.created
}

/**
 * Answers whether the file is in the queue now. A toast says why when it is not. Closing the dialog meanwhile does not
 * take the start back, but whoever did so is doing something else by now, and stays there.
 */
export async function startTranscription(
  values: TranscribeFormValues,
  attempt: Attempt,
  isDialogOpen: () => boolean,
): Promise<boolean> {
  let isReading = false
  try {
    const params = assembleFileTranscribeRunHistoryParams(values)
    OBS_LOGGER.info({ event: 'params.modal.submit', message: 'Parameters confirmed', context: { model: values.model } })
    if (!(await checkModelFileExists(values.model))) {
      sendWarning(I18nKey.error.invalidModel)
      return false
    }
    if (!attempt.existing && !(await ensureFileExists(params.file))) return false

    isReading = true
    const media = attempt.existing ?? (await addToLibrary(values, attempt))
    isReading = false
    if (!(await startTask(media, params))) return false
    await (isDialogOpen() ? jumpToMediaPage(media) : useMediaStore.getState().actions.refreshListAfter(media.id))
    return true
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'params.modal.startTask', message: 'The transcription could not be queued', extra })
    if (extra.error === I18nKey.error.diskFull) sendError(extra.error)
    else if (isReading) sayFileIsUnreadable(values.file)
    else sendError(I18nKey.error.pleaseTryAgain)
    return false
  }
}
