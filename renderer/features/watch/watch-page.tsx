/*
 * Lays out the watched folders beside their tasks, or an invitation to add a folder while there
 * are none. Data and actions come from one call of the page controller and are handed down as
 * props. The page itself keeps only the open tab and the id of the selected task. A click on a
 * task in the explorer or in the tabs sets that id, and the detail dialog shows the task found for
 * it.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { WatchTaskBrief } from '@shared/types/watch'
import { FolderPlus } from 'lucide-react'
import { useState } from 'react'
import { CreateExistingFilesDialog, ResumeNewFilesDialog } from './choices/dialogs'
import { WatchConfigModal } from './config/watch-config-modal'
import { FileDetailDialog } from './detail/file-detail-dialog'
import { FileExplorer } from './explorer/file-explorer'
import { type TaskTab, WatchTaskTabs } from './tasks/watch-task-tabs'
import { WatchWorkspaceStats } from './tasks/watch-workspace-stats'
import { useWatchPageController } from './use-watch-page-controller'

const { watch } = I18nKey

/**
 * `onAddWatch` is the same handler as in the empty state, so both buttons run the same check and
 * folder choice.
 */
function WatchPageHeader({ isEmpty, onAddWatch }: { isEmpty: boolean; onAddWatch: () => unknown }) {
  const t = useI18n()
  return (
    <header className="flex h-12 shrink-0 select-none items-center justify-between border-b px-4">
      <h1 className="font-semibold text-base">{t(watch.title)}</h1>
      <QmButton
        size="sm"
        // The empty page has a larger one.
        variant={isEmpty ? 'outline' : 'default'}
        label={watch.addWatch}
        leftSection={<FolderPlus size={14} />}
        onClick={onAddWatch}
      />
    </header>
  )
}

/**
 * Takes the place of explorer, stats and tabs together, as none of them is rendered without a
 * folder.
 */
function WatchEmptyState({ onAddWatch }: { onAddWatch: () => unknown }) {
  const t = useI18n()
  return (
    <div className="flex flex-1 flex-col items-center justify-center pb-10">
      <DialogEmptyState
        className="pb-6"
        icon={<FolderPlus size={28} strokeWidth={1.5} />}
        title={t(watch.emptyConfigs)}
        description={t(watch.emptyConfigsDesc)}
      />
      <QmButton size="lg" label={watch.addWatchFolder} leftSection={<FolderPlus size={16} />} onClick={onAddWatch} />
    </div>
  )
}

/** The watched folders of the current space, and the work on their files. */
export function WatchPage() {
  const page = useWatchPageController()
  const { configs, workspaceActiveTasks, workspaceTasks, workspaceStats } = page
  const [taskTab, setTaskTab] = useState<TaskTab>('active')
  // Only the id is kept, not the task, so the dialog shows the task as it stands in the lists at
  // each render.
  const [selectedId, setSelectedId] = useState<number>()
  const select = (task: WatchTaskBrief) => setSelectedId(task.id)
  // Looks in the active list first, then in the other, so a selected task is still found after
  // moving between them. A list without the id adds `[]`, which `flatMap` drops: a miss followed
  // by a hit gives `[task]`, and two misses leave `selected` undefined. If both hold the id, the
  // active entry wins.
  const selected = [workspaceActiveTasks, workspaceTasks].flatMap(
    (list) => list.find(({ id }) => id === selectedId) ?? [],
  )[0]

  // The dialogs stand outside the choice between empty page and lists, because the form must be
  // able to open before the first folder exists. Closing the details clears the id, which also
  // empties `task` and `config`.
  return (
    <div className="flex h-full flex-col">
      <WatchPageHeader isEmpty={configs.length === 0} onAddWatch={page.handleAddWatch} />
      {configs.length === 0 ? (
        <WatchEmptyState onAddWatch={page.handleAddWatch} />
      ) : (
        <div className="flex min-h-0 flex-1 flex-col sm:flex-row">
          <div className="h-48 shrink-0 border-b sm:h-auto sm:w-72 sm:border-r sm:border-b-0 md:w-80">
            <FileExplorer
              configs={configs}
              activeTasks={workspaceActiveTasks}
              tasks={workspaceTasks}
              onToggleConfig={page.handleToggleConfig}
              onEditConfig={page.handleEditConfig}
              onDeleteConfig={page.handleDeleteConfig}
              onOpenFileDetail={select}
            />
          </div>
          <div className="flex min-h-0 min-w-0 flex-1 flex-col gap-4 p-4">
            <WatchWorkspaceStats stats={workspaceStats} />
            <WatchTaskTabs
              taskTab={taskTab}
              onTaskTabChange={setTaskTab}
              workspaceActiveTasks={workspaceActiveTasks}
              workspaceTasks={workspaceTasks}
              onOpenTaskDetail={select}
            />
          </div>
        </div>
      )}
      <WatchConfigModal />
      <CreateExistingFilesDialog />
      <ResumeNewFilesDialog />
      <FileDetailDialog
        task={selected}
        config={configs.find(({ id }) => id === selected?.watchConfigId)}
        onClose={() => setSelectedId(undefined)}
      />
    </div>
  )
}
