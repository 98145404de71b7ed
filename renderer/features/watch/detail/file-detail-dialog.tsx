/*
 * Shows one task of a watched folder in the shared transcript modal, with its summary, the state
 * of its export and any error. FileDetailDialog remembers the last task it was given and hands it
 * to TaskDetail, which loads the transcript by the task's id and assembles what the modal needs.
 * When the task changes, the hooks read the disk and the transcript again. Exports to a file and
 * to a note are both held back until the task is completed and its transcript has been read.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { ExportConflictDialog } from '@renderer/features/link/dialogs/export-conflict-dialog'
import { waitForModalCloseAnimation } from '@renderer/features/notes/detail/close-animation'
import { buildWatchTranscriptSummaryItems } from '@renderer/features/notes/detail/summary-items'
import { buildTranscriptContent, buildTranscriptText } from '@renderer/features/notes/detail/transcript-content'
import {
  TranscriptDetailModal,
  type TranscriptDetailModalProps,
} from '@renderer/features/notes/detail/transcript-detail-modal'
import { getParentDirectoryPath } from '@renderer/features/notes/export/export-paths'
import { resolveIpcErrorMessage } from '@shared/i18n/ipc-message'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig, WatchTaskBrief } from '@shared/types/watch'
import { BookOpen } from 'lucide-react'
import { useState } from 'react'
import { exportHandlerFor } from '../manual-export'
import { lookOfStatus } from '../status-config'
import { useExportToNote } from '../use-export-to-note'
import { AutoExport } from './auto-export'
import { usePathExists } from './use-path-exists'
import { useTaskTranscript } from './use-task-transcript'

const { watch } = I18nKey

/** Its source is needed, and a file that is missing now will soon be a failure. */
const IN_PROGRESS = [WatchTaskStatus.Pending, WatchTaskStatus.Converting, WatchTaskStatus.Transcribing]

interface FileDetailDialogProps {
  /** Without one the dialog is closed. */
  task?: WatchTaskBrief
  /** The folder in which the file was found. */
  config?: WatchConfig
  onClose: () => void
}

type Sections = TranscriptDetailModalProps['supplementarySections']

function useSections(task: WatchTaskBrief, config: WatchConfig | undefined, opened: boolean): Sections {
  const t = useI18n()
  // Opening or closing the dialog, or a new status, changes this string and so has the disk asked
  // again.
  const isSourceThere = usePathExists(task.filePath, `${opened} ${task.status}`)
  const error = resolveIpcErrorMessage(task.errorMessage, t)
  const inRed = (text: string) => <p className="wrap-anywhere whitespace-pre-wrap text-destructive text-xs">{text}</p>
  // The source counts as deleted only on a definite false, since undefined means not known yet.
  // The export section is always present, while the error section needs a message.
  return [
    ...(isSourceThere === false && !IN_PROGRESS.includes(task.status)
      ? [{ key: 'watch-source-status', title: t(watch.fileName), content: inRed(t(watch.sourceDeleted)) }]
      : []),
    {
      key: 'watch-auto-export',
      title: t(watch.autoExportFile),
      content: <AutoExport task={task} config={config} />,
    },
    ...(error
      ? [{ key: 'watch-error', title: t(I18nKey.runningHistory.header.failedLog), content: inRed(error) }]
      : []),
  ]
}

function TaskDetail({
  task,
  config,
  opened,
  onClose,
}: FileDetailDialogProps & { task: WatchTaskBrief; opened: boolean }) {
  const t = useI18n()
  const { segments, heardWith, isLoading } = useTaskTranscript(task)
  const supplementarySections = useSections(task, config, opened)
  // Closes this dialog and returns the wait for its animation, so that the hook can hold off until
  // the dialog is gone.
  const { isExporting, conflict, dropConflict, exportToNote, resolveConflict } = useExportToNote(() => {
    onClose()
    return waitForModalCloseAnimation()
  })
  const text = buildTranscriptText(segments)
  // The status turns to Completed before the new segments have arrived. Without the isLoading
  // check, an export in that gap would have no segments to write.
  const canExport = task.status === WatchTaskStatus.Completed && !isLoading
  // The settings stored with the task come first, because the folder's own may have been edited
  // since it was transcribed.
  const summaryItems = buildWatchTranscriptSummaryItems(
    { ...task, duration: task.fileDuration },
    heardWith ?? config?.whisperParams,
    t(lookOfStatus(task.status).label),
    t,
  )

  // The conflict dialog is a sibling of the modal, not its child, and opens on its own condition,
  // so it can still ask after the modal has closed.
  return (
    <>
      <TranscriptDetailModal
        opened={opened}
        onClose={onClose}
        content={buildTranscriptContent(
          I18nKey.linkTranscription.transcriptDetailTitle,
          segments,
          I18nKey.common.noResult,
          { subtitle: task.filePath },
        )}
        summaryItems={summaryItems}
        supplementarySections={supplementarySections}
        copyAction={{ text }}
        exportFileAction={{
          name: task.fileName,
          segments,
          defaultDirectory: config?.exportPath || getParentDirectoryPath(task.filePath),
          onExport: exportHandlerFor(task),
          disabled: !canExport,
        }}
        secondaryActions={[
          {
            key: 'export-to-note',
            label: watch.copyToNotes,
            icon: <BookOpen size={14} />,
            disabled: !canExport,
            loading: isExporting,
            onClick: () => exportToNote(task),
          },
        ]}
      />
      <ExportConflictDialog
        opened={conflict !== undefined}
        loading={isExporting}
        onClose={dropConflict}
        onResolve={resolveConflict}
      />
    </>
  )
}

/** All about one file of a watched folder. It follows the task for as long as it is open. */
export function FileDetailDialog({ task, ...props }: FileDetailDialogProps) {
  // The last task stays while the dialog fades out.
  const [shown, setShown] = useState(task)
  // Setting state while rendering is allowed here because the condition is false on the next pass.
  // React renders again before painting, so the previous task does not flash up. A new object for
  // the same task also counts as a change, which is how updates get through.
  if (task && task !== shown) setShown(task)
  // Nothing is rendered before the first task. After that shown is never cleared, so TaskDetail
  // stays mounted when the dialog closes, and an export to a note that is still running keeps its
  // state.
  return shown && <TaskDetail {...props} task={shown} opened={task !== undefined} />
}
