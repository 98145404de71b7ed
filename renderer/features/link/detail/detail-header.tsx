/*
 * Draws the title row of the selected link with its buttons for going back, exporting, cancelling,
 * retrying and deleting. The rules module decides which cancel and retry actions fit the task, and
 * the task commands carry them out, opening dialogs that are rendered at the end of the row. One
 * pending value is shared by the action buttons, so that starting one of them blocks the others
 * until it has ended.
 */
import type { ButtonVariant } from '@renderer/components/button/button-variants'
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { I18nKey } from '@shared/i18n/keys'
import { ArrowLeft, NotebookPen, RefreshCw, RotateCcw, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useTaskDialogs } from '../dialogs/use-task-dialogs'
import { useTaskFile } from '../task/media-file'
import {
  cancelActionsOf,
  type LinkTaskCancelAction,
  type RetryAction,
  resolveRetryAction,
  retryLabelOf,
} from '../task/rules'
import { useSelectedLink } from '../task/task-info'
import { useTaskCommands } from '../task/use-task-commands'
import type { NoteExport } from './use-note-export'

const { linkTranscription: TEXTS } = I18nKey

/**
 * Being a full Record, this does not compile until a newly added cancel type has its look here.
 */
const CANCEL_VARIANTS: Record<LinkTaskCancelAction['type'], ButtonVariant> = {
  cancelOperation: 'outline',
  cancelTask: 'careful',
}

type PendingAction = 'delete' | 'export' | LinkTaskCancelAction['type'] | RetryAction

/** The title of the shown link, and what can be done with it. One thing at a time. */
export function DetailHeader({ noteExport }: { noteExport: NoteExport }) {
  const { selectedActiveTask, info } = useSelectedLink()
  const { clearSelection } = useLinkTranscriptionActionsSelector()
  const { openParams, dialogs } = useTaskDialogs()
  const commands = useTaskCommands(openParams)
  const { isGone: isFileGone } = useTaskFile(info)
  // Names the action at work, or null for none. The back button does not take part in this and can
  // be used at any time.
  const [pending, setPending] = useState<PendingAction | null>(null)

  // Both the choice of the retry action and its label are taken from this one object, so the two
  // cannot disagree about the state of the link.
  const state = {
    status: info.status,
    errorStage: info.error.stage,
    hasDownloadedFile: info.downloadedFilePath !== '',
    isHistoryTask: info.isHistoryTask,
    isRetranscribing: info.isRetranscribing,
    isFileGone,
  }
  // Without a task id there is nothing a command could act on, so no retry button is shown.
  const retryAction = info.taskId ? resolveRetryAction(state) : undefined
  // Pairs each retry action with its label and command. It is built anew at each render because
  // the labels depend on the state and the commands on the current info. 'retry' and
  // 'retryHistory' share both; the Record type makes sure that no action is left out.
  const RETRIES: Record<RetryAction, [label: string, run: () => Promise<void>]> = {
    retry: [retryLabelOf(state), () => commands.retry(info)],
    retryHistory: [retryLabelOf(state), () => commands.retry(info)],
    reRecognize: [TEXTS.reRecognize, () => commands.reRecognize(info)],
    reTranscribe: [TEXTS.reTranscribe, () => commands.reTranscribe(info)],
    downloadAgain: [TEXTS.retry, () => commands.downloadAgain(info)],
  }

  /** Keeps a button from being pressed, or pressed again, while any of them is at work, except one that it may stop. */
  const actionProps = (action: PendingAction, run: () => Promise<unknown>, stoppable?: PendingAction) => ({
    disabled: pending !== null && pending !== action && pending !== stoppable,
    loading: pending === action,
    // Clears pending after success and failure alike, but only if it still names this action. Say
    // 'retry' is running and the user presses 'cancelTask', which may stop it: pending becomes
    // 'cancelTask', and when the retry then ends it finds another name there and leaves it, so the
    // cancel button keeps its loading state.
    onClick: async () => {
      setPending(action)
      await run().finally(() => setPending((current) => (current === action ? null : current)))
    },
  })

  // Leaves the link only after the command has answered with a truthy value. On a falsy answer the
  // link stays selected and the user stays where they were.
  async function remove() {
    if (info.taskId && (await commands.remove(info.taskId))) clearSelection()
  }

  return (
    <header className="flex min-h-12 items-center gap-2">
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={I18nKey.common.back}
        leftSection={<ArrowLeft size={16} />}
        onClick={clearSelection}
      />
      <h1 className="mr-auto min-w-0 truncate font-semibold text-lg">{info.title}</h1>
      {noteExport.canExport && (
        <QmButton
          size="xs"
          variant="secondary"
          label={TEXTS.exportToNote}
          leftSection={<NotebookPen size={14} />}
          {...actionProps('export', () => noteExport.exportToNote())}
        />
      )}
      {selectedActiveTask &&
        cancelActionsOf(selectedActiveTask).map(({ type, labelKey }) => (
          <QmButton
            key={type}
            size="xs"
            variant={CANCEL_VARIANTS[type]}
            label={labelKey}
            // A retry lasts until its download has ended.
            {...actionProps(type, () => commands.cancel(selectedActiveTask, type), 'retry')}
          />
        ))}
      {retryAction && (
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={RETRIES[retryAction][0]}
          leftSection={retryAction === 'reTranscribe' ? <RotateCcw size={16} /> : <RefreshCw size={16} />}
          {...actionProps(retryAction, RETRIES[retryAction][1])}
        />
      )}
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={TEXTS.delete}
        leftSection={<Trash2 size={16} />}
        {...actionProps('delete', remove)}
      />
      {dialogs}
    </header>
  )
}
