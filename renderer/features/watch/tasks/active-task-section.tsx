/*
 * Shows the tasks it is given as a virtualized list of cards, running ones before the rest, or an
 * empty state when there are none.
 */
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { VirtualizedScrollArea } from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { WatchTaskBrief } from '@shared/types/watch'
import { Folder } from 'lucide-react'
import { useMemo } from 'react'
import { isTaskRunning } from '../status-config'
import { ActiveTaskCard } from './active-task-card'

/**
 * The card's `h-11` (44px) plus the `pb-2` below it (8px), at a root font size of 16px. Change it
 * together with `ActiveTaskCard`.
 */
const CARD_HEIGHT = 52

/**
 * Defined outside the component, so the list gets the same function on each render.
 */
const renderCard = (_index: number, task: WatchTaskBrief) => <ActiveTaskCard task={task} />
const cardKey = (_index: number, { id }: WatchTaskBrief) => id

function ActiveTaskEmpty() {
  const t = useI18n()
  return (
    <DialogEmptyState
      className="h-full"
      icon={<Folder size={28} strokeWidth={1.5} />}
      title={t(I18nKey.watch.noTasks)}
      description={t(I18nKey.watch.noTasksDesc)}
    />
  )
}

/** Hundreds may wait, and none of them should hide what is at work. */
const workFirst = (a: WatchTaskBrief, b: WatchTaskBrief) =>
  Number(isTaskRunning(b.status)) - Number(isTaskRunning(a.status))

export function ActiveTaskSection({ activeTasks }: { activeTasks: WatchTaskBrief[] }) {
  // `toSorted` works on a copy, so the array from the props keeps its order. The sort is stable:
  // waiting A, running B, waiting C become B, A, C.
  const ordered = useMemo(() => activeTasks.toSorted(workFirst), [activeTasks])
  if (activeTasks.length === 0) return <ActiveTaskEmpty />
  return (
    <VirtualizedScrollArea
      data={ordered}
      defaultItemHeight={CARD_HEIGHT}
      computeItemKey={cardKey}
      itemContent={renderCard}
    />
  )
}
