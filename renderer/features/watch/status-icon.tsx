/*
 * Draws a task's status as a small coloured icon that spins while the task is running. The
 * translated name serves as both tooltip and accessible label, since the icon alone tells a screen
 * reader nothing.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { StatusTooltip } from '@renderer/features/notes/list/status-icon'
import { cn } from '@renderer/utils/cn'
import type { WatchTaskStatus } from '@shared/types/record-status'
import { isTaskRunning, lookOfStatus } from './status-config'

export function StatusIcon({ status }: { status: WatchTaskStatus }) {
  const { icon: Icon, tone, label } = lookOfStatus(status)
  const name = useI18n()(label)
  return (
    <StatusTooltip tooltip={name}>
      <span role="img" aria-label={name} className={cn('shrink-0', tone)}>
        <Icon size={14} className={cn(isTaskRunning(status) && 'animate-spin')} />
      </span>
    </StatusTooltip>
  )
}
