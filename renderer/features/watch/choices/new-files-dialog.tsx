/*
 * Asks which files of one folder to transcribe and passes the decision to its owner. The owner
 * supplies the files, the selection and the two actions, and decides through `opened` when the
 * dialog goes away; only the decision under way is kept here. While an action runs, further
 * decisions are ignored, and a result of type error becomes a notification. The contents are drawn
 * from the kept inputs and not from the latest props, which matters during closing.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { i18nT, useI18n } from '@renderer/components/text/use-i18n'
import { useKeptWhileClosing } from '@renderer/features/notes/detail/close-animation'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'
import type { WatchConfig } from '@shared/types/watch'
import { Check, Folder } from 'lucide-react'
import { useState } from 'react'
import { type FileSelection, FileSelectList } from './file-select-list'

const { watch } = I18nKey

interface NewFilesDialogProps extends FileSelection {
  opened: boolean
  /**
   * Called when the dialog is dismissed without a decision; neither onConfirm nor onSkip runs
   * then.
   */
  onClose: () => void
  /** The folder that holds the files. */
  config?: WatchConfig
  title: string
  /** A key with a place for the number of files. */
  description: string
  skipLabel: string
  /**
   * A failure has to come back as a result of type error and not as a rejection, because `decide`
   * frees the buttons only once it has a result.
   */
  onConfirm: () => Promise<ActionResult<unknown>>
  onSkip: () => Promise<ActionResult<unknown>>
  /** Which of several folders this is. */
  position?: string
}

/** Asks which of the files that lie in a watched folder to transcribe. The others are never offered again. */
export function NewFilesDialog({ opened, onClose, ...inputs }: NewFilesDialogProps) {
  // The owner may empty its fields in the same step that closes the dialog. The kept inputs let it
  // fade out with its last contents, so everything below reads `shown` and not `inputs`.
  const shown = useKeptWhileClosing(opened, inputs)
  const { config, title, description, skipLabel, onConfirm, onSkip, position, ...selection } = shown
  const t = useI18n()
  // Names the decision and not just that there is one: its own button shows the loading, and the
  // other one is disabled.
  const [pending, setPending] = useState<'confirm' | 'skip'>()
  // Ready-made arguments for the texts with a number. With five files and two of them chosen,
  // `files` holds 5 and `selected` holds 2.
  const counts = { files: { count: selection.files.length }, selected: { count: selection.selectedPaths.length } }

  async function decide(action: 'confirm' | 'skip') {
    // A second click during a running action is dropped, so that a folder is not confirmed or
    // skipped twice.
    if (pending) return
    setPending(action)
    const result = await (action === 'confirm' ? onConfirm() : onSkip())
    // Needed after a success as well: the start-up dialog can go on to its next folder with this
    // same component, whose buttons have to work again.
    setPending(undefined)
    // A success is left to the owner, both the closing and any message about it.
    if (result.type === 'error') sendError(result.message, { title: i18nT(watch.title) })
  }

  // The confirm button exists only while at least one file is chosen. With none, skipping is the
  // one decision on offer.
  return (
    <QmModal
      withFooter
      size="2xl"
      opened={opened}
      onClose={onClose}
      title={title}
      desc={
        <span className="flex items-center gap-1">
          <Check size={14} className="text-success" />
          {t(watch.scannedCount, counts.files)}
        </span>
      }
      bodyClassName="space-y-3"
      footer={
        <>
          {position && <p className="mr-auto self-center text-muted-foreground text-xs tabular-nums">{position}</p>}
          <QmButton
            size="md"
            variant="outline"
            label={skipLabel}
            loading={pending === 'skip'}
            disabled={pending === 'confirm'}
            onClick={() => decide('skip')}
          />
          {counts.selected.count > 0 && (
            <QmButton
              size="md"
              label={t(watch.processSelectedFiles, counts.selected)}
              loading={pending === 'confirm'}
              disabled={pending === 'skip'}
              onClick={() => decide('confirm')}
            />
          )}
        </>
      }
    >
      <div className="flex items-center gap-3 rounded-lg border bg-card px-3 py-2">
        <Folder size={20} className="shrink-0 text-primary" />
        <div className="min-w-0">
          <TruncatedTooltipText as="p" text={config?.name} className="font-medium text-sm" />
          <TruncatedTooltipText
            as="p"
            text={config?.folderPath}
            tooltip={config?.folderPath}
            className="text-muted-foreground text-xs"
          />
        </div>
      </div>
      <p className="text-muted-foreground text-sm">{t(description, counts.files)}</p>
      <FileSelectList {...selection} />
    </QmModal>
  )
}
