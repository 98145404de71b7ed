/*
 * Checks what was entered in the watch dialog, stores it through the watch store, and starts the
 * check of existing files where the scope calls for it. Every refusal in store is thrown as an
 * error, and saveWatchConfig turns it into a notification, so its promise does not tell the caller
 * whether the save succeeded. Nothing is written until all the checks have passed.
 */
import type { FormHandle } from '@renderer/components/form/use-form'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { assembleFileTranscribeRunHistoryParams } from '@renderer/features/transcribe/values/run-params'
import { OBS_LOGGER } from '@renderer/services/log'
import { hasDownloadedModel, noModelText } from '@renderer/services/use-check-model'
import { useConfigStore } from '@renderer/store/config.store'
import { useWatchStore } from '@renderer/store/watch.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WatchConfigStatus } from '@shared/types/record-status'
import { deriveWatchNameFromFolderPath, type FolderValues } from './folder-values'

interface EnteredConfig {
  /** None for a new folder. */
  editedId?: number
  /**
   * The values before any edit, needed to tell whether the scope has changed.
   */
  initialFolder: FolderValues
  folder: FolderValues
  /**
   * Null while no form is mounted, which stops the save.
   */
  form: FormHandle<TranscribeFormValues> | null
}

async function store({ editedId, initialFolder, folder, form }: EnteredConfig): Promise<void> {
  const { createConfig, updateConfig, closeConfigModal, checkCreatedConfigExistingFiles } =
    useWatchStore.getState().actions
  if (!folder.folderPath) throw new Error(I18nKey.watch.selectFolder)
  // It would wait for one that nobody has chosen, whichever is downloaded later.
  if (editedId === undefined && !hasDownloadedModel(useConfigStore.getState())) throw new Error(noModelText())
  if (!form) throw new Error(I18nKey.error.pleaseTryAgain)
  const { hasErrors, errors } = form.validate()
  if (hasErrors) {
    const message = 'Transcribe form validation failed'
    OBS_LOGGER.debug({ event: 'watch.config.transcribe.validate', message, extra: { errors } })
    throw new Error(I18nKey.watch.invalidForm)
  }

  // The path is split off because only a new folder sends it; an update leaves it out.
  const { folderPath, ...settings } = folder
  // A name of blanks for "/in/Calls" is stored as "Calls".
  const name = folder.name.trim() || deriveWatchNameFromFolderPath(folderPath)
  const whisperParams = assembleFileTranscribeRunHistoryParams(form.getValues())
  const fields = { ...settings, name, whisperParams }
  const result = await (editedId === undefined
    ? createConfig({ ...fields, folderPath })
    : updateConfig({ ...fields, id: editedId }))
  // The store reports failure as a value, so it is thrown here to end up in the same catch as the
  // rest. The dialog then stays open with what was entered.
  if (result.type === 'error') throw new Error(result.message)

  closeConfigModal()
  const hasNewScope =
    folder.recursive !== initialFolder.recursive ||
    folder.recursiveIncludeHidden !== initialFolder.recursiveIncludeHidden
  // A paused folder is looked through when it is resumed.
  const isPaused = result.value.status === WatchConfigStatus.Paused
  // A new active folder is checked; an edit that changes only the name is not, and one that
  // switches recursive is. A failure here still raises a toast, though the folder is already
  // stored and the dialog closed.
  if (!isPaused && (editedId === undefined || hasNewScope)) await checkCreatedConfigExistingFiles(result.value.id)
}

/** Closes the dialog once the folder is stored, and then asks about the files that lie in it. A toast says why not. */
export const saveWatchConfig = (entered: EnteredConfig): Promise<void> =>
  store(entered).catch((error) => void sendError(tryGetErrorMessage(error) || I18nKey.error.pleaseTryAgain))
