/*
 * Shows the media side of the selected link: platform and status on top, then the media frame, a
 * few facts, and rows that open the original address or the local file. What the frame holds
 * depends on the state of the downloaded file first and on the task's error second. A running task
 * adds a progress overlay, unless the media can already be played. The component keeps no state;
 * everything is derived from the selected link and its file at each render.
 */
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import { isHeldUp, isLinkTranscriptionTaskRunning } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import i18next from 'i18next'
import { FolderOpen, Link, type LucideIcon } from 'lucide-react'
import { formatDay, formatDuration } from '../task/formats'
import { useTaskFile } from '../task/media-file'
import { PlatformName } from '../task/platform-name'
import { StatusBadge } from '../task/status-badge'
import { useSelectedLink } from '../task/task-info'
import { Cover, ErrorPanel, PlayableMedia } from './preview-media'
import { ProgressOverlay } from './progress-overlay'

const { basicInfo, downloadedFileMissing, error: ERROR_TEXTS, status: STATUS_TEXTS } = I18nKey.linkTranscription

/**
 * The label is a translation key, while the value is shown as it is. Long values are cut after two
 * lines, and the tooltip carries the full text.
 */
function PreviewMetaItem({ label, value }: { label: string; value: string }) {
  const t = useI18n()
  return (
    <div className="min-w-0">
      <dt className="text-muted-foreground text-xs">{t(label)}</dt>
      <TruncatedTooltipText
        as="dd"
        truncate={false}
        text={value}
        tooltip={value}
        className="line-clamp-2 break-words font-medium text-sm"
      />
    </div>
  )
}

interface PreviewActionRowProps {
  icon: LucideIcon
  label: string
  value: string
  disabled?: boolean
  onClick: () => unknown
}

/**
 * The icon is renamed with a capital letter because JSX takes a lower-case tag for an HTML
 * element.
 */
function PreviewActionRow({ icon: Icon, label, value, disabled, onClick }: PreviewActionRowProps) {
  const t = useI18n()
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className="qm-motion-highlight flex w-full items-center gap-3 rounded-lg px-3 py-2 text-left hover:bg-accent disabled:opacity-50"
    >
      <Icon size={16} className="shrink-0 text-muted-foreground" />
      <span className="min-w-0 flex-1">
        <span className="block text-muted-foreground text-xs">{t(label)}</span>
        <TruncatedTooltipText text={value} tooltip={value} className="text-sm" />
      </span>
    </button>
  )
}

/** What a link led to: its media, where it comes from, and how far it is. */
export function LinkPreview() {
  const { selectedActiveTask: task, info } = useSelectedLink()
  const { status, taskId, url, error } = info
  const { filePath, isAvailable, isMissing, isExpected, isGone } = useTaskFile(info)

  // A task that waits in a queue counts as processing even though it is not running yet. A link
  // without an active task, such as one from the history, does not.
  const isProcessing = task !== null && (Boolean(task.queueState) || isLinkTranscriptionTaskRunning(task))
  // An error status alone is not enough: without a message or details the panel would have nothing
  // to say, so the cover is shown instead.
  const hasError = status === Status.Error && Boolean(error.message || error.details)

  // While it is transcribed anew, it can still be played; the transcript's place tells how far that is.
  const isPlayable = isExpected && isAvailable

  // The player comes first, then the notice about the gone file, then the error, and the cover
  // last. The conditions stand side by side rather than in else branches, so each negation is
  // needed to keep two of them from sharing the frame. A link that has failed but whose file can
  // be played gets the player and no error panel; its error then reaches the user through the
  // badge.
  function media() {
    if (taskId && isPlayable) return <PlayableMedia info={info} taskId={taskId} />
    return (
      <div className="relative aspect-video min-h-55 w-full">
        {isGone && taskId && (
          <ErrorPanel title={downloadedFileMissing.title} message={downloadedFileMissing.description} />
        )}
        {!isGone && hasError && (
          <ErrorPanel title={isHeldUp(info) ? STATUS_TEXTS.heldUp : ERROR_TEXTS.title} {...error} />
        )}
        {!isGone && !hasError && <Cover info={info} />}
      </div>
    )
  }

  // The badge says Transcribing during a retranscription, whatever the stored status is. The
  // overlay is left out over playable media, where it would cover the bottom of the player. A
  // duration of 0 means unknown and gets no entry. The box with the rows hides itself when there
  // is neither an address nor a path. A missing file keeps its row, so that the path can still be
  // read, but the row cannot be clicked. A failure to open the address is dropped silently.
  return (
    <div className="space-y-4">
      <div className="flex items-center justify-between gap-3">
        <PlatformName platform={info.platform} className="text-sm" />
        <StatusBadge
          status={info.isRetranscribing ? Status.Transcribing : status}
          isProcessing={isProcessing}
          skipTranscription={info.skipTranscription}
          queueState={task?.queueState}
          error={error}
        />
      </div>
      <div className="relative overflow-hidden rounded-xl border bg-muted">
        {media()}
        {task && isProcessing && !isPlayable && <ProgressOverlay task={task} />}
      </div>
      <dl className="grid auto-cols-fr grid-flow-col gap-3">
        {info.duration > 0 && <PreviewMetaItem label={basicInfo.duration} value={formatDuration(info.duration)} />}
        <PreviewMetaItem label={basicInfo.addedAt} value={formatDay(info.createdAt, i18next.language)} />
        {info.uploader && <PreviewMetaItem label={basicInfo.uploadedBy} value={info.uploader} />}
      </dl>
      <div className="rounded-xl border p-1 empty:hidden">
        {url && (
          <PreviewActionRow
            icon={Link}
            label={basicInfo.originalUrl}
            value={url}
            onClick={() => void ipcAction.utils.openLink(url).catch(() => {})}
          />
        )}
        {filePath && (
          <PreviewActionRow
            icon={FolderOpen}
            label={basicInfo.localFile}
            value={filePath}
            disabled={isMissing}
            onClick={() => void showInFolder(filePath, true)}
          />
        )}
      </div>
    </div>
  )
}
