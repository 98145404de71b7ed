/*
 * Runs the download of the CUDA libraries for as long as its dialog is mounted. Mounting starts
 * the call to the main process, progress events feed the bar, and the answer either completes the
 * dialog and calls onCompleted or shows an error and closes it.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import {
  CANCEL_DOWNLOAD,
  type DownloadDialogProps,
  SingleDownloadDialog,
} from '@renderer/features/transcribe/audio/single-download-dialog'
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { useDownloadProgress } from '@renderer/utils/download-progress'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { type DownloadProgress, DownloadResult } from '@shared/types/download'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

interface CudaDownloadProps {
  onClose: () => void
  onCompleted: () => Promise<unknown>
}

export function CudaDownloadDialog({
  open,
  onOpenChange,
  onCompleted,
}: DownloadDialogProps & Pick<CudaDownloadProps, 'onCompleted'>) {
  // Closing unmounts the inner component, which resets the progress and both refs for the next
  // opening.
  return open && <CudaDownload onClose={() => onOpenChange(false)} onCompleted={onCompleted} />
}

/** Each mounting makes one download, so the late answer of a cancelled one can never pass for the next one's. */
function CudaDownload({ onClose, onCompleted }: CudaDownloadProps) {
  const confirm = useConfirm()
  const [progressData, setProgressData] = useState<DownloadProgress>()
  const [isCompleted, setIsCompleted] = useState(false)
  const { formattedData } = useDownloadProgress(progressData)
  // React's StrictMode runs mount effects twice in development but keeps refs; without this flag a
  // second download would start.
  const hasStarted = useRef(false)
  const isCancelled = useRef(false)
  useListenIPC(IpcMainSendType.DownloadCUDAProgress, (now: DownloadProgress) => setProgressData(now), [], true)

  const download = useEffectEvent(async () => {
    const result = await ipcAction.whisperUtils.downloadCUDA().catch(() => DownloadResult.Failed)
    // After a cancel neither outcome counts: no error notice and no onCompleted.
    if (isCancelled.current) return
    if (result === DownloadResult.Finish) {
      setIsCompleted(true)
      return void (await onCompleted())
    }
    const { title, failed } = I18nKey.notification.downloadCUDA
    sendError(failed, { title: i18nT(title), withCloseButton: true })
    onClose()
  })

  useEffect(() => {
    if (!hasStarted.current) void download()
    hasStarted.current = true
  }, [])

  function cancel() {
    // Set before the call goes out, so an answer that comes at once is already ignored.
    isCancelled.current = true
    ipcAction.whisperUtils.cancelDownloadCUDA().catch(() => {})
  }

  // At 40 the dialog is downloading; at 100 without an answer it is processing; a finished result
  // forces 100 even if the last progress event never came.
  const percentage = isCompleted ? 100 : (progressData?.percentage ?? 0)
  return (
    <SingleDownloadDialog
      {...{ percentage, isCompleted, formattedData }}
      open
      title={I18nKey.settings.deviceInfo.performance.cudaPanel.title}
      isDownloading={!isCompleted}
      isProcessing={!isCompleted && percentage >= 100}
      onOpenChange={onClose}
      onCancel={cancel}
      onConfirmClose={() => confirm(CANCEL_DOWNLOAD)}
    />
  )
}
