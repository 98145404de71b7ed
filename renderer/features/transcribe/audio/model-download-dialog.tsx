/*
 * Shows the download of one auxiliary model in a dialog, from the request to the finished file or
 * the reason of a failure. Mounting starts the download; progress, phase and history are then read
 * back from stores by the model's tag. The two exported wrappers mount it only while they are
 * open, so each opening starts with fresh state.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { cancelDownloads } from '@renderer/features/downloads/requests/cancel-downloads'
import {
  AUXILIARY_MODELS,
  type AuxiliaryModel,
  useAuxiliaryModel,
} from '@renderer/features/downloads/requests/use-download-auxiliary-models'
import { useDownloadStore } from '@renderer/store/download.store'
import { useDownloadProgress } from '@renderer/utils/download-progress'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useRef, useState } from 'react'
import { CANCEL_DOWNLOAD, type DownloadDialogProps, SingleDownloadDialog } from './single-download-dialog'

/** Fetches one model for as long as it is mounted, and asks to be closed once the model is there. */
export function ModelDownloadDialog({ model, onClose }: { model: AuxiliaryModel; onClose: () => void }) {
  const confirm = useConfirm()
  const tag = model.config.id
  const { download, getStatus, isDownloaded } = useAuxiliaryModel(model)
  const { inDownloading, progress, progressData } = getStatus()
  const { formattedData } = useDownloadProgress(progressData)
  const phase = useDownloadStore((store) => store.taskPhaseMap[tag])
  // Fixed at mount, so that a failure left in the history by an earlier attempt is not shown as
  // the result of this one. An entry without a finish time counts as 0 and never matches.
  const [openedAt] = useState(Date.now)
  const failed = useDownloadStore(({ history }) =>
    history.findLast(
      ({ task, status, finishedAt = 0 }) => task.tag === tag && status === 'failed' && finishedAt >= openedAt,
    ),
  )

  // Asked once only, or a download that fails or is cancelled would start again by itself.
  const hasAsked = useRef(false)
  // The ref outlives the second effect run of StrictMode and any change of the dependencies. A
  // rejected request closes the dialog after its toast, while a failure found in the history keeps
  // it open to show the reason.
  useEffect(() => {
    if (hasAsked.current) return
    hasAsked.current = true
    download().catch((error) => {
      showFailure(error)
      onClose()
    })
  }, [download, onClose])

  return (
    <SingleDownloadDialog
      open
      onOpenChange={onClose}
      title={model.title}
      percentage={isDownloaded ? 100 : progress}
      isCompleted={isDownloaded}
      isProcessing={phase === 'postProcessing'}
      isDownloading={inDownloading}
      failure={failed && (failed.reason ?? I18nKey.error.downloadFailed)}
      formattedData={formattedData}
      onCancel={() => cancelDownloads([tag])}
      onConfirmClose={() => confirm(CANCEL_DOWNLOAD)}
    />
  )
}

/**
 * Unmounting on close matters: a dialog that stayed mounted would keep its old opening time and
 * would not ask again.
 */
export function VocalSeparationDownloadDialog({ open, onOpenChange }: DownloadDialogProps) {
  return open && <ModelDownloadDialog model={AUXILIARY_MODELS.vocalSeparation} onClose={() => onOpenChange(false)} />
}

export function VoiceEnhanceDownloadDialog({ open, onOpenChange }: DownloadDialogProps) {
  return open && <ModelDownloadDialog model={AUXILIARY_MODELS.voiceEnhance} onClose={() => onOpenChange(false)} />
}
