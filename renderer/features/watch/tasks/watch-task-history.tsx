/*
 * Shows tasks as a table that can be searched by file name and filtered by status, and hosts the
 * dialogs for exporting them. The chosen status lives in the watch store and the search text in
 * local state; `useFilteredTasks` joins both into the rows to draw. Rows get their commands
 * through the list's context: details go to the parent, copying to notes goes to
 * `useExportToNote`, and a file export opens the modal kept here. A copy that meets an existing
 * note sets `conflict`, which opens the second dialog.
 */
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { VirtualizedScrollArea } from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ExportConflictDialog } from '@renderer/features/link/dialogs/export-conflict-dialog'
import { getParentDirectoryPath } from '@renderer/features/notes/export/export-paths'
import { ExportTranscriptionModal } from '@renderer/features/notes/export/export-transcription-modal'
import { isActiveWatchTask, useWatchStore, useWatchStoreActions } from '@renderer/store/watch.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTaskBrief } from '@shared/types/watch'
import { searchable } from '@shared/utils/searchable'
import { Clock, Search } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { exportHandlerFor } from '../manual-export'
import { useExportToNote } from '../use-export-to-note'
import { COLUMNS, ROW_HEIGHT, TaskRow, type TaskRowCommands } from './task-row'

const { watch } = I18nKey

/**
 * A click writes the pill's `status` into the store's filter; `null` lifts the restriction to one
 * status, though active tasks still stay out.
 */
const PILLS = [
  { status: null, label: watch.allHistoryStatus },
  { status: WatchTaskStatus.Completed, label: watch.statusCompleted },
  { status: WatchTaskStatus.Cancelled, label: watch.statusCancelled },
  { status: WatchTaskStatus.Failed, label: watch.statusFailed },
  { status: WatchTaskStatus.Duplicate, label: watch.statusDuplicate },
  { status: WatchTaskStatus.Skipped, label: watch.statusSkipped },
]

/**
 * In the order of the five tracks in `COLUMNS`. A head that is added, dropped or moved needs the
 * same change there and in the cells of `TaskRow`.
 */
const HEADS = [
  { label: watch.fileName },
  { label: watch.status },
  { label: watch.progress },
  { label: watch.time },
  { label: watch.actions, className: 'text-right' },
]

function StatusPills() {
  const t = useI18n()
  const chosen = useWatchStore((store) => store.taskFilter.status)
  const { setTaskFilter } = useWatchStoreActions()
  return (
    <div className="flex flex-wrap gap-1">
      {PILLS.map(({ status, label }) => (
        <button
          key={label}
          type="button"
          aria-pressed={status === chosen}
          className={cn(
            'qm-motion-highlight h-6 rounded-full border px-2.5 font-medium text-xs',
            status === chosen
              ? 'border-primary/30 bg-primary/10 text-primary'
              : 'text-muted-foreground hover:bg-accent hover:text-foreground',
          )}
          onClick={() => setTaskFilter({ status })}
        >
          {t(label)}
        </button>
      ))}
    </div>
  )
}

function useFilteredTasks(tasks: WatchTaskBrief[], search: string): WatchTaskBrief[] {
  const status = useWatchStore((store) => store.taskFilter.status)
  // The search text goes through the same `searchable` as the file names, so both sides compare
  // alike, and an empty query is part of every string and filters out nothing. Deferring it lets
  // typing stay quick while React filters and redraws a long list at lower priority.
  const query = useDeferredValue(searchable(search.trim()))
  // Both conditions must hold. With `mee` typed and Failed chosen, a failed `meeting.mp3` stays
  // and a completed one goes. Without a chosen status, a task passes as long as it is not active.
  return useMemo(
    () =>
      tasks.filter(
        (task) =>
          searchable(task.fileName).includes(query) &&
          (status ? task.status === status : !isActiveWatchTask(task.status)),
      ),
    [tasks, status, query],
  )
}

/**
 * Takes the commands from the list's `context` instead of closing over them, so the function stays
 * the same between renders although `commands` is built anew each time.
 */
const renderRow = (_index: number, task: WatchTaskBrief, commands: TaskRowCommands) => (
  <TaskRow task={task} {...commands} />
)
/**
 * Keyed by id, a row's state, such as its busy flag, stays with its task when a filter shifts the
 * indexes.
 */
const rowKey = (_index: number, { id }: WatchTaskBrief) => id

interface WatchTaskHistoryProps {
  /** The finished ones. */
  tasks: WatchTaskBrief[]
  onOpenTaskDetail: (task: WatchTaskBrief) => void
}

export function WatchTaskHistory({ tasks, onOpenTaskDetail }: WatchTaskHistoryProps) {
  const t = useI18n()
  // Lost when the history unmounts, as it does on a change of tab; the chosen status is not kept
  // here but in the store.
  const [search, setSearch] = useState('')
  const shown = useFilteredTasks(tasks, search)
  // Kept apart from the open flag: closing changes only the flag, so the modal stays mounted and
  // still has its file name and folder while it goes away.
  const [exported, setExported] = useState<WatchTaskBrief>()
  const [isExportOpen, setIsExportOpen] = useState(false)
  const { isExporting, conflict, dropConflict, exportToNote, resolveConflict } = useExportToNote()

  const commands: TaskRowCommands = {
    onOpenDetail: onOpenTaskDetail,
    onExportToNote: exportToNote,
    // React applies both updates in one render, so the modal opens with this task and not with the
    // one exported before.
    onOpenExport(task) {
      setExported(task)
      setIsExportOpen(true)
    },
  }

  // There are two kinds of empty. Without any tasks the empty state replaces the table; when tasks
  // exist but none match, the header stays and a line says so. The pills and the search field
  // remain in both cases, so the filter can be changed back.
  return (
    <div className="flex h-full flex-col gap-3">
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <StatusPills />
        <div className="ml-auto w-44">
          <QmTextInput placeholder={watch.searchPlaceholder} startIcon={<Search size={14} />} onChange={setSearch} />
        </div>
      </div>
      {tasks.length === 0 ? (
        <DialogEmptyState
          className="flex-1"
          icon={<Clock size={28} strokeWidth={1.5} />}
          title={t(watch.noHistory)}
          description={t(watch.noHistoryDesc)}
        />
      ) : (
        <div className="flex min-h-0 flex-1 flex-col">
          <div className={cn(COLUMNS, 'h-8 shrink-0 border-b text-muted-foreground text-xs')}>
            {HEADS.map(({ label, className }) => (
              <span key={label} className={cn('truncate font-medium', className)}>
                {t(label)}
              </span>
            ))}
          </div>
          {shown.length === 0 && (
            <p className="py-10 text-center text-muted-foreground text-sm">{t(watch.noMatchingTasks)}</p>
          )}
          <div className="min-h-0 flex-1">
            <VirtualizedScrollArea
              data={shown}
              context={commands}
              defaultItemHeight={ROW_HEIGHT}
              computeItemKey={rowKey}
              itemContent={renderRow}
            />
          </div>
        </div>
      )}
      {exported && (
        <ExportTranscriptionModal
          opened={isExportOpen}
          onClose={() => setIsExportOpen(false)}
          // The main process has the transcript, and writes it.
          segments={[]}
          name={exported.fileName}
          defaultDirectory={getParentDirectoryPath(exported.filePath)}
          onExport={exportHandlerFor(exported)}
        />
      )}
      <ExportConflictDialog
        opened={conflict !== undefined}
        loading={isExporting}
        onClose={dropConflict}
        onResolve={resolveConflict}
      />
    </div>
  )
}
