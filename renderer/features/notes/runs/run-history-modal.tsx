/*
 * Lists the runs of one media and opens two inner dialogs from it: a run's transcript and its
 * failure log. `useRunHistory` supplies the rows and the actions that select or remove a run, and
 * the table reports back which row was clicked. One state object records which inner dialog is
 * open and what it shows, so at most one of them is open at a time.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton } from '@renderer/components/button/status-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { useState } from 'react'
import { buildRunHistoryTranscriptSummaryItems } from '../detail/summary-items'
import { buildTranscriptContent, buildTranscriptText } from '../detail/transcript-content'
import { TranscriptDetailModal } from '../detail/transcript-detail-modal'
import { RunTable } from './run-table'
import { type RunRow, useRunHistory } from './use-run-history'

/**
 * Takes `opened` and `onClose` together as `modal` and hands them on unchanged.
 */
function RunTranscriptModal({ row, ...modal }: { row: RunRow; opened: boolean; onClose: () => void }) {
  const t = useI18n()
  const { transcriptDetailTitle, transcription } = I18nKey.linkTranscription
  const { name, displayTranscripts: segments, translation } = row
  // Serves as the fallback of the content and as the text to copy. When it is empty, copying is
  // disabled.
  const text = buildTranscriptText(segments)
  return (
    <TranscriptDetailModal
      {...modal}
      content={buildTranscriptContent(t(transcriptDetailTitle), segments, t(transcription.empty), {
        fallbackText: text,
      })}
      summaryItems={buildRunHistoryTranscriptSummaryItems(row)}
      copyAction={{ text, disabled: !text }}
      translation={{ segments: translation }}
      exportFileAction={{ name, segments, translateSegments: translation, showIncludeTranslation: true }}
    />
  )
}

/**
 * Copying takes the whole log, also the part that is scrolled out of sight.
 */
function FailureLogModal({ log, opened, onClose }: { log: string; opened: boolean; onClose: () => void }) {
  return (
    <QmModal
      withFooter
      size="xl"
      title={I18nKey.runningHistory.actions.copyFailedLog}
      opened={opened}
      onClose={onClose}
      footer={
        <>
          <StatusButton
            size="md"
            variant="outline"
            label={I18nKey.common.copy}
            onClick={() => ipcAction.utils.clipboard(log)}
          />
          <QmButton size="md" label={I18nKey.common.close} onClick={onClose} />
        </>
      }
    >
      <pre
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it
        tabIndex={0}
        className="wrap-anywhere max-h-[50vh] select-text overflow-y-auto whitespace-pre-wrap rounded-lg bg-muted p-3 text-xs"
      >
        {log}
      </pre>
    </QmModal>
  )
}

export function RunHistoryModal({ opened, close, mediaId }: { opened: boolean; close: () => void; mediaId: number }) {
  const t = useI18n()
  // `rows` can be undefined. The table is then empty, but the "no result" text waits for a list
  // that is known to have no entries.
  const { rows, onSelectRunHistory, onRemoveRunHistory } = useRunHistory(opened, mediaId)
  // What the two inner dialogs show stays while they fade out.
  const [shown, setShown] = useState<{ dialog?: 'transcript' | 'log'; runId?: number; log?: string }>({})
  // Looked up on each render instead of being kept in the state, so the open transcript follows
  // changes to its run. If the run leaves the list, nothing is found and the dialog goes with it.
  const viewed = rows?.find(({ id }) => id === shown.runId)
  // Clears only `dialog`. After closing the log of a run, `shown` still holds its `log`, and the
  // text does not vanish before the dialog does. Opening a dialog, by contrast, replaces the whole
  // object and drops what the other one showed.
  const closeInner = () => setShown({ ...shown, dialog: undefined })

  // The log dialog is mounted all the time and opens by its flag, while the transcript dialog
  // exists only once a row has been found for it.
  return (
    <QmModal
      size="4xl"
      title={I18nKey.transcription.header.history}
      opened={opened}
      onClose={close}
      bodyClassName="min-h-56 px-3"
    >
      <RunTable
        rows={rows ?? []}
        onView={(runId) => setShown({ dialog: 'transcript', runId })}
        onShowLog={(log) => setShown({ dialog: 'log', log })}
        onSelect={onSelectRunHistory}
        onRemove={onRemoveRunHistory}
      />
      {rows?.length === 0 && (
        <p className="py-12 text-center text-muted-foreground text-sm">{t(I18nKey.common.noResult)}</p>
      )}
      {viewed && <RunTranscriptModal row={viewed} opened={shown.dialog === 'transcript'} onClose={closeInner} />}
      <FailureLogModal log={shown.log ?? ''} opened={shown.dialog === 'log'} onClose={closeInner} />
    </QmModal>
  )
}
