/*
 * Shows three counts side by side under their labels, each in its own colour only while it is
 * above zero.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'

export interface WorkspaceStats {
  /** Being worked on right now; those that wait don't count. */
  active: number
  completed: number
  failed: number
}

/**
 * The keys name fields of `WorkspaceStats`; `as const` keeps them literal, so `stats[key]`
 * type-checks.
 */
const CELLS = [
  { key: 'active', label: I18nKey.watch.processingTasks, tone: 'text-info' },
  { key: 'completed', label: I18nKey.watch.statusCompleted, tone: 'text-success' },
  { key: 'failed', label: I18nKey.watch.statusFailed, tone: 'text-destructive' },
] as const

/**
 * With 0 active, 5 completed and 1 failed, the 0 is muted, the 5 gets `text-success` and the 1
 * gets `text-destructive`.
 */
export function WatchWorkspaceStats({ stats }: { stats: WorkspaceStats }) {
  const t = useI18n()
  return (
    <dl className="grid shrink-0 grid-cols-3 divide-x rounded-xl border">
      {CELLS.map(({ key, label, tone }) => (
        <div key={key} className="min-w-0 px-4 py-2.5">
          <dt className="truncate text-muted-foreground text-xs">{t(label)}</dt>
          <dd className={cn('font-semibold text-xl tabular-nums', stats[key] > 0 ? tone : 'text-muted-foreground')}>
            {stats[key]}
          </dd>
        </div>
      ))}
    </dl>
  )
}
