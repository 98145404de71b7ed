/*
 * Draws one task as a card: file name, status badge, progress bar, percentage and a control that
 * stops it. The card keeps no state of its own and follows the task it is given; the stop control
 * holds one busy flag for the time its request is under way. Stopping asks for confirmation first,
 * then goes through the watch store, and a failure ends up as a notice.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useWatchStoreActions } from '@renderer/store/watch.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTaskBrief } from '@shared/types/watch'
import { CircleStop } from 'lucide-react'
import { memo, useState } from 'react'
import { getStopConfirmPayload, getStopIgnoreConfirmPayload } from './confirm-texts'
import { showTaskFailure } from './show-result'

interface CardLook {
  /**
   * An i18n key; the card translates it.
   */
  label: string
  badge: string
  bar: string
}

const { watch } = I18nKey
const MUTED = { badge: 'bg-muted text-muted-foreground', bar: 'bg-muted-foreground' }
const WAITING: CardLook = { ...MUTED, label: watch.statusPending }

/**
 * Statuses without an entry, Pending among them, get the `WAITING` look from `getStatusConfig`.
 */
const LOOKS: Partial<Record<WatchTaskStatus, CardLook>> = {
  [WatchTaskStatus.Converting]: {
    label: watch.statusConverting,
    badge: 'bg-warning/10 text-warning',
    bar: 'bg-warning',
  },
  [WatchTaskStatus.Transcribing]: {
    label: watch.statusTranscribing,
    badge: 'bg-success/10 text-success',
    bar: 'bg-success',
  },
  [WatchTaskStatus.Cancelling]: {
    label: watch.statusCancelling,
    badge: `${MUTED.badge} ring-1 ring-border`,
    bar: MUTED.bar,
  },
}

const getStatusConfig = (status: WatchTaskStatus): CardLook => LOOKS[status] ?? WAITING

/**
 * `as const` keeps the values as literals, so they fit the argument of `stop`, which hands them on
 * to `removeTask` unchanged.
 */
const STOP_OPTIONS = [
  { value: 'stop' as const, label: I18nKey.common.stop },
  { value: 'stopAndIgnore' as const, label: watch.removeAndIgnoreFile },
]

function StopControl({ task }: { task: WatchTaskBrief }) {
  const t = useI18n()
  const confirm = useConfirm()
  const { removeTask } = useWatchStoreActions()
  const [isBusy, setIsBusy] = useState(false)

  async function stop(action: 'stop' | 'stopAndIgnore') {
    if (isBusy) return
    if (!(await confirm(action === 'stop' ? getStopConfirmPayload() : getStopIgnoreConfirmPayload()))) return
    // Set only after the user has agreed, so a refused question leaves the menu as it was.
    setIsBusy(true)
    // `showTaskFailure` catches a rejected removal itself, so the reset below runs after a failure
    // too. If the error got through, the spinner would stay for good.
    await showTaskFailure(removeTask(task.id, action))
    setIsBusy(false)
  }

  // The flag covers a request made from this very card; the status covers a cancel the task itself
  // reports, which still holds when the card has been unmounted and drawn again. The button shown
  // meanwhile has no click handler, so it can't start a second stop.
  if (isBusy || task.status === WatchTaskStatus.Cancelling) {
    return (
      <QmTooltipButton
        size="icon"
        variant="ghost"
        aria-disabled
        tooltip={watch.statusCancelling}
        leftSection={<LoadingSpinner size={16} />}
      />
    )
  }
  // The file name in the title tells the menus of several cards apart.
  return (
    <QmDropdownMenu
      options={STOP_OPTIONS}
      icon={<CircleStop size={16} />}
      title={`${t(I18nKey.common.stop)}: ${task.fileName}`}
      tooltip={I18nKey.common.stop}
      onClick={stop}
    />
  )
}

/** Each new task moves all cards down, which need not draw them anew. */
export const ActiveTaskCard = memo(function ActiveTaskCard({ task }: { task: WatchTaskBrief }) {
  const t = useI18n()
  const { label, badge, bar } = getStatusConfig(task.status)
  return (
    <div className="pb-2">
      <div className="flex h-11 items-center gap-3 rounded-lg border pr-2 pl-3 text-sm">
        <TruncatedTooltipText text={task.fileName} tooltip={task.fileName} className="flex-1" />
        <span className={cn('shrink-0 rounded-md px-2 py-0.5 font-medium text-xs', badge)}>{t(label)}</span>
        <div aria-hidden className="hidden h-1 w-24 shrink-0 overflow-hidden rounded-full bg-muted md:block">
          <div
            className={cn('h-full rounded-full transition-[width] duration-200', bar)}
            style={{ width: `${task.progress}%` }}
          />
        </div>
        <span className="w-9 shrink-0 text-right text-muted-foreground text-xs tabular-nums">
          {Math.round(task.progress)}%
        </span>
        <StopControl task={task} />
      </div>
    </div>
  )
})
