/*
 * Draws one row of the task table: name, status icon, progress, age and the buttons that fit the
 * task's status. `useRowActions` decides which buttons there are and what they do, and `TaskRow`
 * runs them behind one busy flag for the whole row. Opening details and exporting are left to
 * commands from the parent, while retrying and removing go straight to the watch store.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { RelativeTime } from '@renderer/components/display/relative-time'
import { useI18n } from '@renderer/components/text/use-i18n'
import { TooltipsWanted } from '@renderer/features/notes/list/status-icon'
import { useMediaStore } from '@renderer/store/media.store'
import { useWatchStoreActions } from '@renderer/store/watch.store'
import { cn } from '@renderer/utils/cn'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTaskBrief } from '@shared/types/watch'
import { BookOpen, Download, EyeOff, type LucideIcon, RotateCcw } from 'lucide-react'
import { useState } from 'react'
import { confirmTaskRemoval } from '../removal'
import { StatusIcon } from '../status-icon'
import { showTaskFailure } from './show-result'

/**
 * In pixels. The row sets it as its real height and the virtualized list takes it as the height to
 * expect, so the two can't drift apart.
 */
export const ROW_HEIGHT = 37
/** Of the header and of every row. */
export const COLUMNS = 'grid grid-cols-[minmax(0,1fr)_4.5rem_4.75rem_7rem_7rem] items-center gap-2 px-3'

export interface TaskRowCommands {
  onOpenDetail: (task: WatchTaskBrief) => void
  onOpenExport: (task: WatchTaskBrief) => void
  onExportToNote: (task: WatchTaskBrief) => Promise<void>
}

interface RowAction {
  tooltip: string
  icon: LucideIcon
  /**
   * May return a promise, which the row awaits to know how long it is busy, or nothing at all.
   */
  run: () => unknown
}

function useRowActions(task: WatchTaskBrief, { onOpenExport, onExportToNote }: TaskRowCommands): RowAction[] {
  const confirm = useConfirm()
  const { retryTask, removeTask, exportTaskToNote } = useWatchStoreActions()
  const { id, status } = task

  async function ignore() {
    try {
      const agreement = await confirmTaskRemoval(confirm, id)
      // Declining is no failure, so it ends here without a notice.
      if (!agreement) return
      if (agreement.keepsLastWords) {
        // The export has to come before the removal: if it throws, the catch below takes over and
        // the task stays in place.
        const { mediaId } = await exportTaskToNote(id, 'reExport')
        await useMediaStore.getState().actions.refreshListAfter(mediaId)
      }
      await showTaskFailure(removeTask(id, 'removeAndIgnore'))
    } catch {
      // Reached when the question, the export or the list refresh throws; `showTaskFailure`
      // already reports a failed removal, so the user does not get two notices.
      sendError(I18nKey.error.pleaseTryAgain)
    }
  }

  const isSkipped = status === WatchTaskStatus.Skipped
  // One command under two names: a skipped file is offered as a new transcription, the others as
  // another try.
  const retry: RowAction = {
    tooltip: isSkipped ? I18nKey.common.reTranscribe : I18nKey.watch.retry,
    icon: RotateCcw,
    run: () => showTaskFailure(retryTask(id)),
  }
  const keep: RowAction[] = [
    { tooltip: I18nKey.watch.export, icon: Download, run: () => onOpenExport(task) },
    { tooltip: I18nKey.watch.copyToNotes, icon: BookOpen, run: () => onExportToNote(task) },
  ]
  const leaveOut: RowAction = { tooltip: I18nKey.watch.removeAndIgnoreFile, icon: EyeOff, run: ignore }
  // Completed gives export, copy to notes and ignore; Skipped gives only the retry; the rest, such
  // as Failed, give retry and ignore.
  return [...(status === WatchTaskStatus.Completed ? keep : [retry]), ...(isSkipped ? [] : [leaveOut])]
}

const WITHOUT_PROGRESS = [WatchTaskStatus.Skipped, WatchTaskStatus.Duplicate]

export function TaskRow({ task, ...commands }: TaskRowCommands & { task: WatchTaskBrief }) {
  const t = useI18n()
  const [isBusy, setIsBusy] = useState(false)
  // Turns true when the pointer first enters and stays so while the row is mounted; a row that is
  // mounted anew starts over.
  const [wasHovered, setWasHovered] = useState(false)
  const actions = useRowActions(task, commands)

  // One flag marks all buttons of the row as disabled until the action settles. Actions have to
  // deal with their own errors, as those above do: a rejection here would skip the reset.
  async function run(action: RowAction) {
    setIsBusy(true)
    await action.run()
    setIsBusy(false)
  }

  // The name's button stretches its `::after` over the row, which is why the row is `relative`.
  // The status icon and the actions carry `z-1` to lie above that layer; without it the pointer
  // would hit the name's button instead.
  return (
    <div
      data-testid="watch-history-row"
      className={cn(COLUMNS, 'qm-motion-highlight relative border-b text-xs hover:bg-accent')}
      style={{ height: ROW_HEIGHT }}
      onPointerEnter={() => setWasHovered(true)}
    >
      {/* Its area is the whole row. */}
      <button
        type="button"
        title={task.fileName}
        className="truncate text-left text-sm after:absolute after:inset-0 after:rounded-md focus-visible:outline-none focus-visible:after:outline-2 focus-visible:after:outline-ring focus-visible:after:-outline-offset-2"
        onClick={() => commands.onOpenDetail(task)}
      >
        {task.fileName}
      </button>
      <span className="z-1 justify-self-start">
        <TooltipsWanted value={wasHovered}>
          <StatusIcon status={task.status} />
        </TooltipsWanted>
      </span>
      <span className="text-muted-foreground tabular-nums">
        {WITHOUT_PROGRESS.includes(task.status) ? '-' : `${Math.round(task.progress)}%`}
      </span>
      <span className="truncate text-muted-foreground">
        <RelativeTime date={task.createdAt} />
      </span>
      <span className="z-1 flex justify-end gap-0.5">
        {actions.map((action) => (
          <QmTooltipButton
            key={action.tooltip}
            size="mini-icon"
            variant="ghost"
            className="text-muted-foreground"
            tooltip={action.tooltip}
            aria-label={t(action.tooltip)}
            aria-description={task.fileName}
            aria-disabled={isBusy}
            leftSection={<action.icon size={14} />}
            onClick={() => run(action)}
          />
        ))}
      </span>
    </div>
  )
}
