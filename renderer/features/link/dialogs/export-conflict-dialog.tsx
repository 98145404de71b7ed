import type { ButtonVariant } from '@renderer/components/button/button-variants'
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { I18nKey } from '@shared/i18n/keys'

export type ExportConflictResolution = 'overwrite' | 'reExport' | 'view'

interface ExportConflictDialogProps {
  opened: boolean
  /** The caller's export is under way. */
  loading?: boolean
  onClose: () => void
  /** Follows `onClose` in the same turn, so the caller works from the conflict that it held before. */
  onResolve: (resolution: ExportConflictResolution) => unknown
}

const { exportConflict } = I18nKey.linkTranscription

const ANSWERS: [ExportConflictResolution, string, ButtonVariant][] = [
  ['overwrite', exportConflict.overwrite, 'destructive'],
  ['reExport', exportConflict.reExport, 'outline'],
  ['view', exportConflict.viewNote, 'default'],
]

/** Asks what to do with a transcript that was made into a note before. */
export function ExportConflictDialog({ opened, loading, onClose, onResolve }: ExportConflictDialogProps) {
  function answer(resolution: ExportConflictResolution) {
    onClose()
    void onResolve(resolution)
  }

  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      size="lg"
      title={exportConflict.title}
      desc={exportConflict.description}
      withFooter
      footer={ANSWERS.map(([resolution, label, variant]) => (
        <QmButton
          key={resolution}
          size="md"
          variant={variant}
          label={label}
          disabled={loading}
          onClick={() => answer(resolution)}
        />
      ))}
    />
  )
}
