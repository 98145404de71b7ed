/*
 * Shows the pending recordings in a modal, with buttons to put them off, recover them or delete
 * them. Dialog, cards and buttons share the recovery store: the cards change the selection, the
 * buttons act on it, and the store's lists decide what is drawn next. Only deletion asks first.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecordingRecoveryActions, useRecordingRecoveryData } from '@renderer/store/recording/recovery.store'
import { I18nKey } from '@shared/i18n/keys'
import { FolderOutput, RotateCcw, Trash2 } from 'lucide-react'
import { PendingCard } from './pending-card'

const texts = I18nKey.recording.recovery

function RecoveryButtons() {
  const t = useI18n()
  const confirm = useConfirm()
  const { selectedSessionIds, actionLoading } = useRecordingRecoveryData()
  const { deferHandling, discardSelected, recoverSelected, recoverSelectedToDirectory } = useRecordingRecoveryActions()
  // Puts the number of picked recordings behind the text, such as "Delete (2)".
  const labelOf = (key: string) => `${t(key)} (${selectedSessionIds.length})`
  const isBusy = actionLoading !== undefined
  // Putting off needs no selection, so that button depends on isBusy alone. The other three need
  // at least one picked recording.
  const isDisabled = selectedSessionIds.length === 0 || isBusy

  async function discard() {
    const isSure = await confirm({
      title: texts.discardConfirmTitle,
      body: texts.discardConfirmBody,
      actionButton: texts.buttonDelete,
      actionButtonVariant: 'destructive',
    })
    // These are the ids from the render in which the button was clicked. They stay the same while
    // the question is open, even if a check changes the store's selection meanwhile. Reading the
    // store afresh here could delete recordings that the user was never asked about.
    if (isSure) await discardSelected(selectedSessionIds)
  }

  // A running action locks all four buttons, but only its own one shows the spinner.
  return (
    <>
      <QmButton
        size="md"
        variant="ghost"
        className="mr-auto"
        label={texts.defer}
        disabled={isBusy}
        onClick={deferHandling}
      />
      <QmButton
        size="md"
        variant="ghost"
        label={labelOf(texts.recoverToOtherDirectory)}
        leftSection={<FolderOutput size={14} />}
        loading={actionLoading === 'recover-to-directory'}
        disabled={isDisabled}
        onClick={recoverSelectedToDirectory}
      />
      <QmTooltipButton
        size="md"
        variant="careful"
        tooltip={texts.discardSelected}
        label={labelOf(texts.buttonDelete)}
        leftSection={<Trash2 size={14} />}
        loading={actionLoading === 'discard'}
        disabled={isDisabled}
        onClick={discard}
      />
      <QmTooltipButton
        size="md"
        tooltip={texts.recoverToOriginalDirectory}
        label={labelOf(texts.buttonRecover)}
        leftSection={<RotateCcw size={14} />}
        loading={actionLoading === 'recover'}
        disabled={isDisabled}
        onClick={recoverSelected}
      />
    </>
  )
}

/** Offers the recordings that an early end of the application, or a failed save, has left behind. */
export function RecordingRecoveryDialog() {
  const t = useI18n()
  // Being open is not enough: once the list is empty the modal goes, whatever isDialogOpen says.
  const { isDialogOpen, pendingSessions } = useRecordingRecoveryData()
  // Closing the modal does the same as the button for putting off. Nothing is deleted by it.
  const { deferHandling } = useRecordingRecoveryActions()
  return (
    <QmModal
      size="2xl"
      opened={isDialogOpen && pendingSessions.length > 0}
      onClose={deferHandling}
      title={texts.title}
      desc={texts.desc}
      withFooter
      withFooterBorder
      footer={<RecoveryButtons />}
      contentTestId="recording-recovery"
    >
      <div className="mb-3 rounded-lg bg-muted px-3.5 py-2.5">
        <p className="font-medium">{t(texts.summary, { count: pendingSessions.length })}</p>
        <p className="mt-0.5 text-muted-foreground text-xs">{t(texts.note)}</p>
      </div>
      <ul className="space-y-2.5">
        {pendingSessions.map((session) => (
          <PendingCard key={session.sessionId} session={session} />
        ))}
      </ul>
    </QmModal>
  )
}
