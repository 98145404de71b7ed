/*
 * Lays out tasks as a table with a fixed head and a scrolling body. The table passes its rows
 * through a hook that hands them out gradually, and spreads each item into a memoised row together
 * with the handlers. A row chooses its button by status: a running task is stopped, any other is
 * removed from the queue. Because rows are flex boxes, columns line up only through the shared
 * widths, which head and body must both use.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Badge } from '@renderer/components/display/badge'
import { Progress } from '@renderer/components/display/progress'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@renderer/components/display/table'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useGradualRows } from '@renderer/components/scroll/use-gradual-rows'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { AudioLines, Square, Video, X } from 'lucide-react'
import { memo } from 'react'
import type { TaskEntry, TaskType } from './task-entries'
import { usePredictiveProgress } from './use-predictive-progress'
import type { TaskCenterItem } from './use-task-center-entries'

const TEXTS = I18nKey.task.details

/**
 * Holds text keys, not finished texts, so a label has to go through t. The Record type makes the
 * compiler ask for a label when a task type is added.
 */
export const TASK_TYPE_LABELS: Record<TaskType, string> = {
  transcription: I18nKey.transcription.title,
  translation: I18nKey.translation.title,
  'speaker-diarization': I18nKey.settings.transcription.speakerDiarization,
}

/** Head and body both leave room for the scroll bar, so that their columns line up. */
const GUTTER = '[scrollbar-gutter:stable]'
/** Rows out of sight are neither laid out nor painted. The browser grants that to a flex box, but not to a table. */
const ROW = 'flex! items-center [contain-intrinsic-size:auto_2.5rem] [content-visibility:auto] *:shrink-0'
/**
 * The file name has no entry, as it takes the space that is left. statusAndProgress has to stay
 * the sum of status and progress: 24 + 28 = 52, and on large screens 24 + 36 = 60. Otherwise a row
 * with the joined cell would shift against the head.
 */
const WIDTH = {
  space: 'w-30 sm:w-36',
  type: 'w-32',
  status: 'w-24',
  progress: 'w-28 lg:w-36',
  statusAndProgress: 'w-52 lg:w-60',
  actions: 'w-24',
}

export function AnimatedProgressCell({ progress, name }: { progress: number; name: string }) {
  // A row that appears in the middle of a run starts at the progress it has, say 62, and does not
  // climb there from 0. Only later reports are glided to.
  const shown = usePredictiveProgress(progress, { animateOnMount: false })
  return (
    <div className="flex items-center gap-2">
      <Progress value={shown} aria-label={name} className="flex-1 *:transition-none" />
      <span className="w-9 text-right text-muted-foreground text-xs tabular-nums">{shown}%</span>
    </div>
  )
}

/**
 * Pass functions that keep their identity between renders, such as ones declared at module level.
 * The rows are memoised and compare these too, so a new arrow function on each render would redraw
 * them all.
 */
export interface TaskHandlers {
  onStopTask(entry: TaskEntry): unknown
  onRemoveTaskFromQueue(entry: TaskEntry): unknown
}

/**
 * The item's fields are mixed with the row's own properties. The row takes its three out again,
 * and the rest is the item that the handlers receive.
 */
type TaskRowProps = TaskCenterItem & TaskHandlers & { showsType: boolean }

/** Its properties are flat, so that one task's progress redraws one row of the two hundred. */
const TaskRow = memo(function TaskRow({ showsType, onStopTask, onRemoveTaskFromQueue, ...item }: TaskRowProps) {
  const t = useI18n()
  // Decides the badge, the button's look, its label and its handler together, so a row cannot
  // offer to stop a task that it shows as queued.
  const isRunning = item.status === 'running'
  // A task whose media is not known yet has isVideo false and so shows the audio icon until the
  // facts arrive.
  const MediaIcon = item.isVideo ? Video : AudioLines
  const action = isRunning ? I18nKey.common.stop : TEXTS.removeFromQueueTooltip
  // A task that waits for something shows the reason in one wide cell in place of status and
  // progress. The head keeps both columns, whose widths add up to that cell's.
  return (
    <TableRow className={ROW} data-testid="task-row" data-status={item.status}>
      <TableCell className="w-0 flex-1">
        <div className="flex items-center gap-2">
          <MediaIcon size={16} className="shrink-0 text-muted-foreground" />
          <TruncatedTooltipText text={item.mediaName} tooltip={item.mediaName} />
        </div>
      </TableCell>
      <TableCell className={WIDTH.space}>
        <TruncatedTooltipText text={item.spaceName} tooltip={item.spaceName} className="text-muted-foreground" />
      </TableCell>
      {showsType && (
        <TableCell className={`${WIDTH.type} wrap-anywhere text-muted-foreground`}>
          {t(TASK_TYPE_LABELS[item.type])}
        </TableCell>
      )}
      {item.waitsFor ? (
        <TableCell className={WIDTH.statusAndProgress}>
          <Badge variant="amber" className="max-w-full">
            <TruncatedTooltipText
              text={t(I18nKey.task.waitsFor[item.waitsFor].title)}
              tooltip={t(I18nKey.task.waitsFor[item.waitsFor].hint)}
            />
          </Badge>
        </TableCell>
      ) : (
        <>
          <TableCell className={WIDTH.status}>
            <Badge variant={isRunning ? 'blue' : 'amber'}>
              {t(isRunning ? I18nKey.task.status.running : I18nKey.runningHistory.status.queued)}
            </Badge>
          </TableCell>
          <TableCell className={WIDTH.progress}>
            <AnimatedProgressCell progress={item.progress} name={item.mediaName} />
          </TableCell>
        </>
      )}
      <TableCell className={`${WIDTH.actions} py-1 text-right`}>
        <QmTooltipButton
          size="icon"
          variant={isRunning ? 'carefulIcon' : 'ghost'}
          tooltip={action}
          aria-label={`${t(action)}: ${item.mediaName}`}
          leftSection={isRunning ? <Square size={12} fill="currentColor" /> : <X size={16} />}
          onClick={() => (isRunning ? onStopTask(item) : onRemoveTaskFromQueue(item))}
        />
      </TableCell>
    </TableRow>
  )
})

/**
 * What is left after items, the two handlers and showsType, goes unchanged to each row. showsType
 * has to reach head and rows alike, or the type column would exist in only one of them.
 */
export function TaskTable({ items, ...row }: TaskHandlers & { items: TaskCenterItem[]; showsType: boolean }) {
  const t = useI18n()
  // Runs before the early return, as hooks must. The empty text depends on items and not on drawn,
  // so it cannot show while rows are merely still to be drawn.
  const drawn = useGradualRows(items)
  if (items.length === 0) {
    return <p className="py-12 text-center text-muted-foreground text-sm">{t(I18nKey.task.queue.empty)}</p>
  }
  // Head and body scroll apart: the body is limited to 40vh, while the head stays in place and
  // hides its overflow.
  return (
    <Table className="table-fixed">
      <TableHeader className={`block overflow-hidden ${GUTTER}`}>
        <TableRow>
          <TableHead>{t(TEXTS.fileName)}</TableHead>
          <TableHead className={WIDTH.space}>{t(I18nKey.space.workspace)}</TableHead>
          {row.showsType && <TableHead className={WIDTH.type}>{t(I18nKey.task.title)}</TableHead>}
          <TableHead className={WIDTH.status}>{t(TEXTS.status)}</TableHead>
          <TableHead className={WIDTH.progress}>{t(TEXTS.progress)}</TableHead>
          <TableHead className={`${WIDTH.actions} text-right`}>{t(TEXTS.actions)}</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody scrollable maxHeight="40vh" className={GUTTER}>
        {drawn.map((item) => (
          <TaskRow key={item.id} {...item} {...row} />
        ))}
      </TableBody>
    </Table>
  )
}
