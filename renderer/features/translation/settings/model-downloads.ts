/*
 * Queues, cancels and deletes the files of local translation models. The tags from opusMtFiles tie
 * this together: a file is queued under its tag, and progress, cancelling and the check for a
 * download under way use the same one. The list of downloaded models is not edited here but read
 * again through reload. Deleting the chosen model also changes the translation settings.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { CONFIG } from '@renderer/config/config'
import { cancelDownloads } from '@renderer/features/downloads/requests/cancel-downloads'
import { inModelFolder, queueDownload } from '@renderer/features/downloads/requests/queue-model'
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { isDownloadRunning, isDownloadWaiting, useDownloadStore } from '@renderer/store/download.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import {
  isOpusMtPublished,
  isSameOpusModel,
  ONNX_FOLDER_NAME,
  type OpusMtModelInfo,
  opusMtFiles,
} from '@shared/translation/opus-mt'
import { TranslateService } from '@shared/translation/services'
import { endLocalLiveTranslation } from '../service/live-consent'

export const tagsOfModel = (model: OpusMtModelInfo) => opusMtFiles(model, CONFIG.opusMtUrl).map(({ tag }) => tag)

/**
 * One file that runs or waits is enough for the whole model to count as downloading.
 */
const isModelDownloading = (model: OpusMtModelInfo) =>
  tagsOfModel(model).some((tag) => isDownloadRunning(tag) || isDownloadWaiting(tag))

const reload = () => useTranslationStore.getState().actions.reloadDownloadedModels()

/** Queues the files that are missing. Both types of a model share the small ones. */
export function downloadModel(model: OpusMtModelInfo): Promise<void> {
  return observeOperation({
    event: 'download.opusmt.queue-model',
    context: { ...model },
    handler: async (collector) => {
      const { opusMTModelDownloaded } = useTranslationStore.getState()
      const { updateProgress } = useDownloadStore.getState().actions
      // A second request for the same model ends here, before the disk is looked at or a file is
      // queued twice.
      if (isModelDownloading(model) || opusMTModelDownloaded.some((known) => isSameOpusModel(known, model))) {
        return collector.end({ status: 'cancel', message: 'Download skipped because model already exists' })
      }
      // The files are looked up side by side and keep their order. If one lookup fails, the whole
      // operation fails before anything is queued.
      const files = await Promise.all(
        opusMtFiles(model, CONFIG.opusMtUrl).map(async (file) => {
          const savePath = await inModelFolder(`${ONNX_FOLDER_NAME}/${model.model}/${file.path}`)
          return { ...file, savePath, isThere: await ipcAction.file.exists(savePath) }
        }),
      )
      const missing = files.filter(({ isThere }) => !isThere)
      // The model's progress counts them too.
      for (const { tag } of files.filter(({ isThere }) => isThere)) updateProgress(tag, 100)
      // With five files of which two are on disk, queuedTags holds three tags and skippedPaths is
      // 2.
      const extra = { queuedTags: missing.map(({ tag }) => tag), skippedPaths: files.length - missing.length }
      // With nothing to queue, no finishCallback will run. The list is therefore reloaded here, or
      // a model whose files are already complete would stay out of it.
      if (missing.length === 0) {
        await reload()
        return collector.end({ status: 'cancel', message: 'All model files already exist', extra })
      }
      // The reload hangs on every queued file, since it is not known here which one will finish
      // last.
      for (const { tag, url, fileName, savePath } of missing) {
        queueDownload({
          name: `${model.model}-${model.type}-${fileName}`,
          // With a list of sources an interrupted download goes on where it stopped.
          ...{ url, sources: [url] },
          ...{ savePath, tag },
          ...{ isZip: false, isRemoveZip: false },
          category: 'translation',
          hasMessage: false,
          finishCallback: reload,
        })
      }
      // Success means that the files stand in the queue; how their downloads end is not known yet.
      collector.end({ status: 'success', message: 'Download queued', extra })
    },
  })
}

export const cancelModel = (model: OpusMtModelInfo) => cancelDownloads(tagsOfModel(model))

/** Another model would translate other languages, so none takes its place by itself. */
function leaveModel(model: OpusMtModelInfo): void {
  const { translateService, opusMTModel, actions } = useTranslationStore.getState()
  // A model that is not the chosen one can go without a change to the settings.
  if (!isSameOpusModel(opusMTModel, model)) return
  // Runs while OpusMT may still be the service, as it does nothing once another one is set.
  endLocalLiveTranslation()
  // The model is set to null either way. With OpusMT in use the service becomes Google; with DeepL
  // in use it stays DeepL.
  const isInUse = translateService === TranslateService.OpusMT
  actions.setTranslateService(isInUse ? TranslateService.Google : translateService, null)
}

export async function deleteModel(model: OpusMtModelInfo): Promise<void> {
  // Decides only the wording of the question: a model that is no longer published gets its own
  // text.
  const canReturn = isOpusMtPublished(model.model, CONFIG.opusMtUrl)
  const question = canReturn ? I18nKey.confirm.removeModel : I18nKey.confirm.removeUnpublishedModel
  if (!(await showConfirm({ ...question, actionButtonVariant: 'destructive' }))) return
  await observeOperation({
    event: 'download.opusmt.delete-model',
    context: { ...model },
    handler: async (collector) => {
      // The list is read again even if the deletion fails. The error then still goes on, so
      // leaveModel is skipped and the model stays chosen.
      await ipcAction.translation.deleteModel(model).finally(reload)
      leaveModel(model)
      collector.end({ status: 'success', message: 'Model files deleted' })
    },
  })
}
