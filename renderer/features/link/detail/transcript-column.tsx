/*
 * Shows the text side of the selected link: a callout when the task waits for an answer, a preview
 * of the transcript, and a dialog with the full text. The dialog's texts, summary and actions are
 * all built here from the transcript, the active task and the stored task. Whether the dialog is
 * open is the only state kept here. The note export comes from the parent, so its state is shared
 * with the header's button.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { waitForModalCloseAnimation } from '@renderer/features/notes/detail/close-animation'
import { buildLinkTranscriptSummaryItems } from '@renderer/features/notes/detail/summary-items'
import { buildTranscriptContent, buildTranscriptText } from '@renderer/features/notes/detail/transcript-content'
import { TranscriptDetailModal } from '@renderer/features/notes/detail/transcript-detail-modal'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import i18next from 'i18next'
import { Hand, NotebookPen } from 'lucide-react'
import { useState } from 'react'
import { useTaskDialogs } from '../dialogs/use-task-dialogs'
import { useSelectedLink } from '../task/task-info'
import { useEarlierParams } from '../task/use-earlier-params'
import { emptyTextOf, TranscriptPreview } from './transcript-preview'
import { useLinkTranscript } from './use-link-transcript'
import type { NoteExport } from './use-note-export'

const { linkTranscription: TEXTS, success } = I18nKey

/**
 * Statuses that wait for the user, with the key of the button's label. A status without an entry
 * needs no answer and so brings up no callout.
 */
const ANSWERS: Partial<Record<Status, string>> = {
  [Status.PrepareDownload]: TEXTS.selectDownload,
  [Status.PrepareTranscription]: TEXTS.startTranscription,
}

/** Asks for what the shown link waits for. One that comes from the history is brought back first. */
function NeedsInputCallout() {
  const t = useI18n()
  const { selectedActiveTask, info } = useSelectedLink()
  const { retryHistoryTask, setSelectedTask } = useLinkTranscriptionActionsSelector()
  const { openQuestionOf, dialogs } = useTaskDialogs()
  // A queued task waits for its turn and not for the user, so its status is ignored. A link
  // without an active task has no queue state and is judged by its status alone.
  const answer = selectedActiveTask?.queueState ? undefined : ANSWERS[info.status]

  // An active task can be asked about directly. For any other link the stored task is first turned
  // back into an active one, which needs a task id.
  async function openQuestion() {
    if (selectedActiveTask) return openQuestionOf(selectedActiveTask)
    if (!info.taskId) return
    try {
      // Goes on with the returned task, because selectedActiveTask is still null in this closure
      // even after the new selection. The selection is made first, so that the column already
      // shows the task its question is about.
      const task = await retryHistoryTask(info.taskId)
      setSelectedTask(task, 'active')
      openQuestionOf(task)
    } catch {
      sendError(TEXTS.operationErrors.restoreTaskFailed)
    }
  }

  // The dialogs stand outside the condition: if the status changes while one is open, the callout
  // goes but the dialog stays mounted.
  return (
    <>
      {answer && (
        <div className="flex items-center gap-3 rounded-xl bg-warning/10 p-3">
          <Hand size={18} className="shrink-0 text-warning" />
          <div className="min-w-0 flex-1">
            <p className="font-medium text-sm text-warning">{t(TEXTS.needsInput.title)}</p>
            <p className="text-muted-foreground text-xs">{t(TEXTS.needsInput.defaultMessage)}</p>
          </div>
          <QmButton size="sm" label={answer} onClick={openQuestion} />
        </div>
      )}
      {dialogs}
    </>
  )
}

/** The words of the shown link, to read, copy, export and keep. */
export function TranscriptColumn({ noteExport }: { noteExport: NoteExport }) {
  const t = useI18n()
  const { selectedActiveTask, storedTask, info } = useSelectedLink()
  const { transcript, isLoading } = useLinkTranscript()
  const [isOpened, setIsOpened] = useState(false)

  const earlierParams = useEarlierParams(storedTask?.id, storedTask?.transcriptId)
  const segments = transcript?.segments ?? []
  // Joined with || and not ??, so an empty fullText also falls back to the excerpt. With neither,
  // the fallback is an empty text.
  const text = buildTranscriptText(segments, transcript?.fullText || transcript?.excerpt || '')
  // The format chosen in the active task goes before the stored one. Its audio language is used
  // when the transcript names no language itself.
  const format = selectedActiveTask?.selectedFormat ?? storedTask?.selectedFormat
  const language = transcript?.language || format?.audioLanguage
  // Turns off copying and file export. The note export has its own condition, canExport.
  const hasNoText = text === ''

  // Resolves after the closing animation, so whatever the export does next begins when the modal
  // has left the screen.
  async function closeDialog() {
    setIsOpened(false)
    await waitForModalCloseAnimation()
  }

  // The modal stays mounted and is steered through opened, since removing it at once would leave
  // no time for its closing animation. The transcript's duration gives way to that of the link
  // when it is missing or 0.
  return (
    <div className="flex h-full min-h-0 flex-col gap-4">
      <NeedsInputCallout />
      <section className="flex min-h-80 flex-1 flex-col gap-3 rounded-xl border p-4">
        <h2 className="font-semibold text-sm">{t(TEXTS.transcriptDetailTitle)}</h2>
        <div className="min-h-0 flex-1">
          <TranscriptPreview
            {...{ transcript, isLoading, language }}
            status={info.status}
            task={selectedActiveTask}
            onOpenTranscript={() => setIsOpened(true)}
          />
        </div>
      </section>
      <TranscriptDetailModal
        opened={isOpened}
        onClose={() => setIsOpened(false)}
        content={buildTranscriptContent(TEXTS.transcriptDetailTitle, segments, emptyTextOf(transcript), {
          fallbackText: text,
        })}
        summaryItems={buildLinkTranscriptSummaryItems(
          {
            language,
            updatedAt: transcript?.updatedAt.toISOString(),
            duration: transcript?.duration || info.duration,
            params: earlierParams,
          },
          i18next.language,
          t,
        )}
        copyAction={{
          text,
          successMessage: success.copySuccess,
          errorMessage: TEXTS.operationErrors.copyTranscriptFailed,
          disabled: hasNoText,
        }}
        exportFileAction={{ name: info.title, segments, disabled: hasNoText }}
        secondaryActions={[
          {
            key: 'note',
            label: TEXTS.exportToNote,
            icon: <NotebookPen size={14} />,
            disabled: !noteExport.canExport,
            loading: noteExport.isExporting,
            // Passes closeDialog along, so that the export can close this dialog when it needs to.
            // The header starts the same export without it, as it has no dialog to close.
            onClick: () => noteExport.exportToNote(closeDialog),
          },
        ]}
      />
    </div>
  )
}
