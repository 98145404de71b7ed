/*
 * Shows the progress of a single download in a modal, with one status line above the bar, and
 * decides what closing means at each stage. It holds no download state: the parent passes
 * everything in and is told through onOpenChange when to close. A completed download closes by
 * itself, a running one may first ask for consent.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Progress } from '@renderer/components/display/progress'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import type { FormattedDownloadProgress } from '@renderer/utils/download-progress'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useEffectEvent } from 'react'

/**
 * Long enough to see the completed state before the dialog goes.
 */
const SHOW_COMPLETED_MS = 1500

const { cancelDownload } = I18nKey.messages.confirm
/** A button "Cancel" would promise to cancel the download. */
export const CANCEL_DOWNLOAD = {
  ...cancelDownload,
  cancelButton: I18nKey.common.continue,
  actionButton: cancelDownload.title,
  actionButtonVariant: 'destructive',
} as const

export interface DownloadDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

interface SingleDownloadDialogProps extends DownloadDialogProps {
  title: string
  percentage: number
  isCompleted?: boolean
  isProcessing?: boolean
  isDownloading?: boolean
  /** Shown in place of the progress once the download has ended without a result. */
  failure?: string
  formattedData?: FormattedDownloadProgress
  onCancel?: () => unknown
  /** Answers whether closing may cancel the download. Without it the download goes on unseen. */
  onConfirmClose?: () => Promise<boolean>
}

/**
 * The order decides: completion wins over everything, and a failure shows only when there are no
 * progress figures. With neither figures nor failure the download counts as pending.
 */
function statusLine({ formattedData, failure, isCompleted, isProcessing }: SingleDownloadDialogProps): string {
  if (isCompleted) return I18nKey.download.completedHint
  if (isProcessing) return I18nKey.common.processing
  if (!formattedData) return failure ?? I18nKey.download.status.pending
  return [formattedData.downloadedWithTotal, formattedData.speed, formattedData.remainingTime].join(' · ')
}

/** Closes itself a moment after the download has completed. */
export function SingleDownloadDialog(props: SingleDownloadDialogProps) {
  const { open, onOpenChange, title, percentage, isCompleted, isDownloading, onCancel, onConfirmClose } = props
  const t = useI18n()
  const line = statusLine(props)

  // Reads the latest onOpenChange without being a dependency of the effect. Otherwise a parent
  // passing a new function on every render would restart the timer each time.
  const closeCompleted = useEffectEvent(() => onOpenChange(false))
  useEffect(() => {
    if (!open || !isCompleted) return
    const timer = setTimeout(() => closeCompleted(), SHOW_COMPLETED_MS)
    return () => clearTimeout(timer)
  }, [open, isCompleted])

  // While downloading, a refusal leaves both dialog and download alone, and consent waits for the
  // cancellation before closing. In any other state, or without onConfirmClose, it closes at once
  // and cancels nothing.
  async function close() {
    if (isDownloading && onConfirmClose) {
      if (!(await onConfirmClose())) return
      await onCancel?.()
    }
    onOpenChange(false)
  }

  // The line turns red by comparison with the failure text, so a failure hidden behind progress
  // figures does not colour them.
  return (
    <QmModal opened={open} size="md" title={title} onClose={close}>
      <p className={cn('text-xs tabular-nums', line === props.failure ? 'text-destructive' : 'text-muted-foreground')}>
        {t(line)}
      </p>
      <div className="mt-2 flex items-center gap-3">
        <Progress value={percentage} size="lg" aria-label={t(title)} />
        <span className="w-9 shrink-0 text-right text-xs tabular-nums">{Math.round(percentage)}%</span>
      </div>
    </QmModal>
  )
}
