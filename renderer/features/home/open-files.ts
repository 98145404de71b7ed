import { i18nT } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useBatchTranscribeStore } from '@renderer/features/batch/batch.store'
import { ipcAction } from '@renderer/ipc/action'
import { checkHaveDownloadedModel } from '@renderer/services/use-check-model'
import { useStreamStore } from '@renderer/store/stream.store'
import { I18nKey } from '@shared/i18n/keys'

/**
 * One file gets the parameters dialog, several the batch dialog. Where that is open, since the tray can be used at any time,
 * they join those that it has. Each reports the files that it cannot use.
 */
export async function openFilesForTranscription(paths: string[]): Promise<void> {
  const [first] = paths
  const { opened, actions } = useBatchTranscribeStore.getState()
  if (opened) await actions.addFiles(paths)
  else if (paths.length > 1) await actions.openModal(paths)
  else if (first) await useStreamStore.getState().actions.openModalByFile(first)
}

export async function chooseFilesForTranscription({ multiple }: { multiple: boolean }): Promise<void> {
  if (!(await checkHaveDownloadedModel())) return
  const { mediaFilter, allFilesFilter } = I18nKey.transcription.batchTranscribe
  const { video, audio } = CONFIG.supportMediaFile
  const filters = [
    { name: i18nT(mediaFilter), extensions: [...video, ...audio] },
    { name: i18nT(allFilesFilter), extensions: ['*'] },
  ]
  await openFilesForTranscription((await ipcAction.file.selectFiles({ filters, multiple })) ?? [])
}
