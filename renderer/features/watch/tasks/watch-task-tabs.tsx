/*
 * Switches between the active tasks and the history, fading from one to the other. The parent owns
 * the chosen tab and both lists: a click only calls `onTaskTabChange`, and the view changes once a
 * new `taskTab` comes back. The view that is left gets unmounted, and its local state, such as the
 * history's search text, goes with it.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { motionPreset } from '@renderer/styles/motion'
import { I18nKey } from '@shared/i18n/keys'
import type { WatchTaskBrief } from '@shared/types/watch'
import { AnimatePresence, domAnimation, LazyMotion, MotionConfig, m } from 'motion/react'
import { ActiveTaskSection } from './active-task-section'
import { WatchTaskHistory } from './watch-task-history'

export type TaskTab = 'active' | 'history'

const TABS: { value: TaskTab; label: string }[] = [
  { value: 'active', label: I18nKey.watch.activeTasks },
  { value: 'history', label: I18nKey.watch.taskHistory },
]

interface WatchTaskTabsProps {
  taskTab: TaskTab
  onTaskTabChange: (tab: TaskTab) => void
  workspaceActiveTasks: WatchTaskBrief[]
  workspaceTasks: WatchTaskBrief[]
  onOpenTaskDetail: (task: WatchTaskBrief) => void
}

export function WatchTaskTabs(props: WatchTaskTabsProps) {
  const { taskTab, onTaskTabChange, workspaceActiveTasks, workspaceTasks, onOpenTaskDetail } = props
  // The `key` makes each tab an element of its own for `AnimatePresence`; without it there would
  // be nothing to fade out. `mode="wait"` holds the new view back until the old one is gone, and
  // `initial={false}` skips the fade on first render.
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3">
      <QmSegmentedControl
        hideLabel
        label={I18nKey.watch.title}
        data={TABS}
        value={taskTab}
        onChange={onTaskTabChange}
        className="shrink-0"
      />
      <LazyMotion features={domAnimation}>
        <MotionConfig reducedMotion="user">
          <AnimatePresence mode="wait" initial={false}>
            <m.div key={taskTab} {...motionPreset.fade} className="min-h-0 flex-1">
              {taskTab === 'active' ? (
                <ActiveTaskSection activeTasks={workspaceActiveTasks} />
              ) : (
                <WatchTaskHistory tasks={workspaceTasks} onOpenTaskDetail={onOpenTaskDetail} />
              )}
            </m.div>
          </AnimatePresence>
        </MotionConfig>
      </LazyMotion>
    </div>
  )
}
