/*
 * Draws one model as a list row with its title, labels, notes and a single action button.
 * `ModelCard` looks up the model's last attempt in the download history to keep a failure visible,
 * and offers to delete an unfinished download. `SettingModelAction` chooses the button from the
 * status, from what is on disk and from whether a download is possible. The commands themselves
 * come from the parent, except for import and for deleting an unfinished download.
 */
import { QmButton, type QmButtonProps } from '@renderer/components/button/qm-button'
import { Progress } from '@renderer/components/display/progress'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { ModelDownloadStatus } from '@renderer/features/downloads/requests/model-status'
import { UnfinishedDownload } from '@renderer/features/downloads/unfinished-download'
import { ipcAction } from '@renderer/ipc/action'
import { clampProgress } from '@renderer/store/download/task'
import { useDownloadStore } from '@renderer/store/download.store'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { type ReactNode, useId } from 'react'
import { importModel } from './model-commands'

interface ModelActionProps {
  /**
   * The model's id. It must equal the tag of the model's download tasks, or a failed attempt won't
   * be found in the history.
   */
  model: string
  /** Translated. */
  title: string
  status: ModelDownloadStatus
  /** Shown above the progress bar. */
  details?: string
  isDownloaded: boolean
  /** Absent for a model that can only be imported. */
  onDownload?: () => Promise<unknown>
  /**
   * The commands must return promises: the button catches a rejection and passes it to
   * `showFailure`.
   */
  onCancel: () => Promise<unknown>
  onDelete: () => Promise<unknown>
  isUnsupported?: boolean
}

/**
 * The order of the checks matters: a running download comes before a model on disk, and that
 * before import and download.
 */
function SettingModelAction(props: ModelActionProps & { titleId: string }) {
  const { model, title, titleId, status, details, isDownloaded, onDownload, onCancel, onDelete, isUnsupported } = props
  const t = useI18n()
  const marks = (name: string) => ({ 'data-testid': `settings-download-model-action-${name}`, 'data-model': model })
  // One button in one place for all states, so that the keyboard's focus stays on it.
  const withButton = (name: string, act: () => Promise<unknown>, button: QmButtonProps, progress?: ReactNode) => (
    <div className="flex shrink-0 items-center gap-3">
      {progress}
      <QmButton
        size="sm"
        className="min-w-22"
        aria-describedby={titleId}
        {...marks(name)}
        {...button}
        onClick={() => act().catch(showFailure)}
      />
    </div>
  )

  // Comes first, so that a model which is fetched again while it is on disk offers Cancel and not
  // Delete.
  if (status.inDownloading) {
    const percentage = Math.round(clampProgress(status.progress))
    // Compared after rounding: a clamped progress of 99.6 counts as 100, so Cancel is disabled and
    // the text says processing instead of a percentage, while 99.4 still shows 99% and can be
    // cancelled.
    const isProcessing = percentage === 100
    return withButton(
      'cancel',
      onCancel,
      { variant: 'careful', label: I18nKey.common.cancel, disabled: isProcessing },
      <div className="w-48">
        <div className="mb-1 flex justify-between gap-2 text-muted-foreground text-xs tabular-nums">
          <span className="truncate">{status.isWaiting ? t(I18nKey.download.status.pending) : details}</span>
          <span className="shrink-0">{isProcessing ? t(I18nKey.common.processing) : `${percentage}%`}</span>
        </div>
        <Progress value={percentage} aria-label={title} {...marks('progress')} />
      </div>,
    )
  }
  if (isDownloaded) {
    return withButton('delete', onDelete, { variant: 'destructive', label: I18nKey.common.delete })
  }
  // `isUnsupported` has no say here or for Delete; it disables only the download.
  if (!onDownload) {
    return withButton('import', importModel, { variant: 'outline', label: I18nKey.download.import.button })
  }
  return withButton('download', onDownload, {
    variant: 'outline',
    label: I18nKey.common.download,
    disabled: isUnsupported,
  })
}

/** A model with its one action: download, cancel or delete. `labels` follow the title; the children go under it. */
export function ModelCard({
  labels,
  children,
  ...action
}: ModelActionProps & { labels: ReactNode; children: ReactNode }) {
  const t = useI18n()
  // One id names the row and describes its button, which tells apart buttons with the same label,
  // such as Download, in different rows.
  const titleId = useId()
  // The failure's toast is soon gone, and a long download is seldom watched.
  const lastAttempt = useDownloadStore(({ history }) => history.findLast(({ task }) => task.tag === action.model))
  // Only the newest entry for this model counts, so an old failure followed by another outcome
  // stays hidden. A new download, even a waiting one, hides it as well.
  const hasFailed = lastAttempt?.status === 'failed' && !action.status.inDownloading && !action.isDownloaded
  return (
    <li
      aria-labelledby={titleId}
      data-testid="settings-download-model-item"
      data-model={action.model}
      className="flex items-center gap-4 rounded-lg border bg-card px-3 py-2.5"
    >
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span id={titleId} className="font-medium text-sm">
            {action.title}
          </span>
          {labels}
        </div>
        <div className="mt-0.5 space-y-0.5 text-muted-foreground text-xs">
          {children}
          {hasFailed && <p className="text-destructive">{t(lastAttempt.reason ?? I18nKey.error.downloadFailed)}</p>}
          {!action.status.inDownloading && !action.isDownloaded && (
            <UnfinishedDownload
              model={action.model}
              titleId={titleId}
              tags={[action.model]}
              onDelete={() => ipcAction.file.deleteModel(action.model)}
            />
          )}
        </div>
      </div>
      <SettingModelAction {...action} titleId={titleId} />
    </li>
  )
}
