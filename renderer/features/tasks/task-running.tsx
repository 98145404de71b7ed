/*
 * Draws a header button that sums up the current tasks. A ring shows the average progress of the
 * running ones around the number of all entries, and an idle queue shows a plain icon instead.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { RingProgress } from '@renderer/components/display/ring-progress'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { ListChecks } from 'lucide-react'
import { useTaskEntries } from './task-entries'

/** The header's summary of all background work, and the way into the task centre. */
export function TaskRunning({ onClick }: { onClick: () => unknown }) {
  const t = useI18n()
  const entries = useTaskEntries()
  const running = entries.filter(({ status }) => status === 'running')
  // Waiting tasks count in the number but not in the average, which they would pull down. Two
  // running at 40 and 75 give 115 / 2, floored to 57. With none running the divisor becomes 1, so
  // the result is 0 and not NaN.
  const progress = Math.floor(running.reduce((sum, entry) => sum + entry.progress, 0) / (running.length || 1))
  const count = entries.length
  const ring = (
    <RingProgress
      size={26}
      thickness={2}
      value={progress}
      color="var(--color-info)"
      label={<span className="text-[10px] text-info tabular-nums">{count}</span>}
    />
  )
  return (
    <QmTooltipButton
      size="icon"
      variant="ghost"
      className="size-8"
      aria-label={count > 0 ? `${t(I18nKey.task.queue.title)}: ${count}` : t(I18nKey.task.queue.title)}
      aria-haspopup="dialog"
      data-testid="task-running-open-button"
      tooltip={count > 0 ? `${t(I18nKey.task.runningTask)}: ${count}` : I18nKey.task.allTaskDone}
      leftSection={count > 0 ? ring : <ListChecks size={18} />}
      onClick={() => void onClick()}
    />
  )
}
