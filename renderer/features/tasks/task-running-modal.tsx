/*
 * Shows the queued and running tasks in a dialog and carries out what the user asks of a row.
 * Entries and counts come from one hook; with none there is an empty state, otherwise three totals
 * and a tab for all tasks plus one for each visible type. Every tab hands its table the same two
 * handlers, which pick the way to end a task by its type. Nothing is changed in the list here: the
 * handlers act on the stores or the main process, and the rows follow from the stores.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Badge } from '@renderer/components/display/badge'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { FileText, Languages, List, ListChecks, Users } from 'lucide-react'
import { type TaskEntry, visibleTaskTypes } from './task-entries'
import { TASK_TYPE_LABELS, TaskTable } from './task-table'
import { cancelWaitingRun } from './use-task'
import { useTaskCenterEntries } from './use-task-center-entries'

/**
 * Looked up by tab name, so the keys have to cover 'all' and whatever visibleTaskTypes returns. A
 * tab without an icon would give React an undefined component and break the dialog.
 */
const TAB_ICONS = { all: List, transcription: FileText, translation: Languages, 'speaker-diarization': Users }

const taskDialogSemantics = { description: I18nKey.task.details.modalDescription, emptyState: I18nKey.task.emptyState }

/** The same for one that runs and one that waits. */
async function cancelTranslation(jobId: string): Promise<void> {
  // The main process has the say over the job. The store only takes over the state that comes
  // back, so the view does not run ahead of the answer.
  const snapshot = await ipcAction.translation.cancelManualJob(jobId)
  // An empty answer leaves the store as it was.
  if (snapshot) useTranslationStore.getState().actions.applyManualJobUpdate(snapshot)
}

/**
 * Ends a running task. It asks first, since running work is given up; removing a waiting task
 * below goes without a question.
 */
async function stopTask(entry: TaskEntry): Promise<void> {
  if (!(await showConfirm({ ...I18nKey.task.details.confirmStopTask, actionButtonVariant: 'destructive' }))) return
  // A transcription is stopped through an event, which the code that runs the queue answers, while
  // the other two types are called directly and report a refusal through showFailure.
  if (entry.type === 'transcription') await GlobalEvent.instance.emit(TaskRunningAction.STOP_TASK, entry.taskId)
  else if (entry.type === 'translation') await cancelTranslation(entry.taskId).catch(showFailure)
  else await useSpeakerDiarizationTaskStore.getState().actions.stopTask(entry.taskId).catch(showFailure)
}

/**
 * Takes a waiting task out of line. Only transcriptions need a call of their own here; translation
 * and speaker diarization end a waiting task the same way as a running one.
 */
async function removeTaskFromQueue(entry: TaskEntry): Promise<void> {
  if (entry.type === 'transcription') await cancelWaitingRun(entry.taskId).catch(showFailure)
  else if (entry.type === 'translation') await cancelTranslation(entry.taskId).catch(showFailure)
  else await useSpeakerDiarizationTaskStore.getState().actions.stopTask(entry.taskId)
}

function TaskRunningModalContent() {
  const t = useI18n()
  const { items, counts } = useTaskCenterEntries()
  // The hooks stand above this early return because React needs them in the same order on each
  // render. When the last task ends the tabs are unmounted, so the next task finds the dialog on
  // the 'all' tab again.
  if (items.length === 0) {
    const { title, description } = taskDialogSemantics.emptyState
    return <DialogEmptyState icon={<ListChecks size={28} />} title={t(title)} description={t(description)} />
  }

  // 'all' comes first and is also the default tab. The const assertion keeps it a literal, so that
  // a tab can index the icons, the counts and the labels without a cast.
  const tabs = ['all' as const, ...visibleTaskTypes()]
  // The labels serve as React keys too, so no two may be the same. With two tasks running and
  // three queued the row reads 2, 3 and 5.
  const summary = [
    [I18nKey.task.status.running, counts.all.running],
    [I18nKey.runningHistory.status.queued, counts.all.queued],
    [I18nKey.task.queue.title, items.length],
  ] as const
  return (
    <div className="flex flex-col gap-3">
      <dl className="grid grid-cols-3 gap-3">
        {summary.map(([label, count]) => (
          <div key={label} className="rounded-xl border bg-card px-4 py-2.5">
            <dt className="text-muted-foreground text-xs">{t(label)}</dt>
            <dd className="font-semibold text-lg tabular-nums">{count}</dd>
          </div>
        ))}
      </dl>
      <Tabs defaultValue="all">
        <TabsList>
          {tabs.map((tab) => {
            const Icon = TAB_ICONS[tab]
            // Running and queued together, as the tab's table lists both. A sum of 0 draws no
            // badge.
            const count = counts[tab].running + counts[tab].queued
            return (
              <TabsTrigger key={tab} value={tab}>
                <Icon size={16} />
                {t(tab === 'all' ? I18nKey.runningHistory.filter.all : TASK_TYPE_LABELS[tab])}
                {count > 0 && (
                  <Badge variant="secondary" shape="pill" className="px-1.5 py-0 tabular-nums">
                    {count}
                  </Badge>
                )}
              </TabsTrigger>
            )
          })}
        </TabsList>
        {tabs.map((tab) => (
          <TabsContent key={tab} value={tab}>
            <TaskTable
              items={tab === 'all' ? items : items.filter(({ type }) => type === tab)}
              showsType={tab === 'all'}
              onStopTask={stopTask}
              onRemoveTaskFromQueue={removeTaskFromQueue}
            />
          </TabsContent>
        ))}
      </Tabs>
    </div>
  )
}

/** The task centre. While it is closed it follows nothing. */
export function TaskRunningModal({ opened, onClose }: { opened: boolean; onClose: () => void }) {
  // The hooks that follow the queues are called in the content component and not here. Called
  // here, they would subscribe even while opened is false.
  return (
    <QmModal
      size="4xl"
      opened={opened}
      onClose={onClose}
      title={I18nKey.task.details.modalTitle}
      desc={taskDialogSemantics.description}
      contentTestId="task-center"
    >
      <TaskRunningModalContent />
    </QmModal>
  )
}
