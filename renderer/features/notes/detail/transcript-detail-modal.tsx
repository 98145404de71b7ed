/*
 * Shows a transcript in a modal whose footer copies it, opens the export dialog and runs the
 * caller's extra actions. The props other than `opened` and `onClose` pass through
 * `useKeptWhileClosing` before use. One flag, `isTranslationShown`, decides which lines the body
 * shows, what is copied and how the export dialog's own switch starts. The translation lines are
 * worked out once per render and handed to the body, the copy and the export, so the three agree.
 */
import type { ButtonVariant } from '@renderer/components/button/button-variants'
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { copyTextWithFallback } from '@renderer/services/crash/crash-escape'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { TranslationLines } from '@shared/types/records'
import { Copy, Download } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useState } from 'react'
import type { ExportSource } from '../export/export-transcript'
import { ExportTranscriptionModal } from '../export/export-transcription-modal'
import { FooterSwitch } from '../export/footer-switch'
import { useKeptWhileClosing } from './close-animation'
import { TranscriptBody, type TranscriptBodyProps } from './transcript-body'
import { buildCopyText, hasTranslation } from './transcript-content'

/**
 * `key` identifies the button to React and `icon` becomes its left section, while the remaining
 * fields are spread onto `QmButton`. Without a `variant` the button is outlined like its
 * neighbours.
 */
interface SecondaryAction {
  key: string
  label: string
  icon?: ReactNode
  onClick: () => unknown
  disabled?: boolean
  loading?: boolean
  variant?: ButtonVariant
}

export interface TranscriptDetailModalProps extends Omit<TranscriptBodyProps, 'shownLines'> {
  opened: boolean
  onClose: () => void
  /** `text` is copied while no translation is shown. */
  copyAction?: { text: string; successMessage?: string; errorMessage?: string; disabled?: boolean }
  /**
   * When `showIncludeTranslation` is left out, the export dialog offers the translation whenever
   * this modal does.
   */
  exportFileAction?: ExportSource & { defaultDirectory?: string; showIncludeTranslation?: boolean; disabled?: boolean }
  secondaryActions?: SecondaryAction[]
  translation?: { segments?: TranslationLines | null; defaultVisible?: boolean; toggleLabelKey?: string }
}

const BUTTON = { size: 'md', variant: 'outline' } as const

/** One finished transcript, to read, copy and export. */
export function TranscriptDetailModal({ opened, onClose, ...inputs }: TranscriptDetailModalProps) {
  const { copyAction, exportFileAction, secondaryActions, translation, ...body } = useKeptWhileClosing(opened, inputs)
  const [isTranslationShown, setIsTranslationShown] = useState(false)
  const [isExportOpen, setIsExportOpen] = useState(false)
  // Setting state while rendering makes React render again at once, and the condition is false by
  // then, so it cannot loop. Without it, an export dialog left open would reappear when this modal
  // is opened again.
  if (!opened && isExportOpen) setIsExportOpen(false)

  // Null or a missing list falls through to the export's lines, but an empty list does not: `[]`
  // in `translation` hides the lines that the export brings.
  const lines = translation?.segments ?? exportFileAction?.translateSegments ?? []
  const offersTranslation = hasTranslation(lines)
  // `givenLines` leaves out the export's lines. If those are the sole translation, the switch is
  // offered but starts off, even with `defaultVisible`.
  const { segments: givenLines, defaultVisible = false } = translation ?? {}
  // Runs before the browser paints, so a reopened modal does not flash the previous switch
  // position. The lines are compared by reference: a caller that passes a new array while the
  // modal is open puts the switch back to its default.
  useLayoutEffect(() => {
    if (opened) setIsTranslationShown(defaultVisible && hasTranslation(givenLines))
  }, [opened, givenLines, defaultVisible])

  // A failure while building or copying the text ends in the error message, so the click handler
  // does not reject.
  async function copy() {
    try {
      await copyTextWithFallback(
        buildCopyText(copyAction?.text, body.content.segments ?? [], lines, isTranslationShown),
      )
      sendSuccess(copyAction?.successMessage ?? I18nKey.success.copySuccess, { variant: 'hud' })
    } catch {
      sendError(copyAction?.errorMessage ?? I18nKey.error.pleaseTryAgain)
    }
  }

  // Copy depends on the plain text alone: a blank `copyAction.text` disables it even while a
  // translation is shown.
  const footer = (
    <>
      {offersTranslation && (
        <FooterSwitch
          label={translation?.toggleLabelKey ?? I18nKey.transcription.header.toggleTranslation}
          checked={isTranslationShown}
          onChange={setIsTranslationShown}
        />
      )}
      <QmButton
        {...BUTTON}
        label={I18nKey.common.copy}
        leftSection={<Copy size={14} />}
        disabled={!copyAction?.text.trim() || copyAction.disabled}
        onClick={copy}
      />
      {exportFileAction && (
        <QmButton
          {...BUTTON}
          label={I18nKey.transcription.caption.exportTitle}
          leftSection={<Download size={14} />}
          disabled={exportFileAction.segments.length === 0 || exportFileAction.disabled}
          onClick={() => setIsExportOpen(true)}
        />
      )}
      {secondaryActions?.map(({ key, icon, variant = BUTTON.variant, ...action }) => (
        <QmButton key={key} {...BUTTON} {...action} variant={variant} leftSection={icon} />
      ))}
    </>
  )

  // The props that follow the spread win over `exportFileAction`, so its own `translateSegments`
  // gives way to the lines used here.
  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      title={body.content.title}
      desc={body.content.subtitle}
      bodyClassName="p-0"
      withFooter
      withFooterBorder
      footer={footer}
    >
      <div className="h-[65vh] select-text">
        <TranscriptBody {...body} shownLines={isTranslationShown ? lines : undefined} />
      </div>
      {exportFileAction && (
        <ExportTranscriptionModal
          {...exportFileAction}
          opened={isExportOpen}
          onClose={() => setIsExportOpen(false)}
          translateSegments={lines}
          defaultIncludeTranslation={isTranslationShown}
          showIncludeTranslation={exportFileAction.showIncludeTranslation ?? offersTranslation}
        />
      )}
    </QmModal>
  )
}
