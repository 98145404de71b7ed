/*
 * Draws the form for new feedback: type, email, text, log switch and pictures. It keeps no form
 * state of its own, as each field reads from the draft object and writes back through its setters.
 * Submitting and closing are only requested through callbacks, and the caller decides what
 * follows. While a submission runs, the fields, the picture button and the removal of pictures are
 * switched off together.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmSwitch } from '@renderer/components/choice/switch'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { QmInput } from '@renderer/components/input/qm-input'
import { QmTextarea } from '@renderer/components/input/textarea'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { FeedbackType } from '@shared/types/enums'
import { Mail, Paperclip } from 'lucide-react'
import { useRef } from 'react'
import { AttachmentGallery } from './attachment-gallery'
import { ImageFileChooser } from './image-file-chooser'
import type { FeedbackComposeDraft } from './use-feedback-compose-draft'
import type { FeedbackTypeOptions } from './use-feedback-options'

const texts = I18nKey.feedbackCenter
const labels = I18nKey.settings.feedback

interface FeedbackComposeDialogProps {
  open: boolean
  /**
   * When false, a note about the follow-up by email is shown above the fields.
   */
  isLogin: boolean
  /** Empty until the server has told it. */
  accountEmail: string
  /**
   * The select hands back a chosen value that is cast to FeedbackType without a check, so the
   * options must hold only values of that enum.
   */
  feedbackTypeOptions: FeedbackTypeOptions
  /**
   * Belongs to the caller and carries values, setters and the chosen pictures. A field added to
   * the form needs its place there too.
   */
  draft: FeedbackComposeDraft
  /**
   * Either this or isUploading is enough to lock the form, so a gap between the two phases must be
   * covered by one of them.
   */
  isCreating: boolean
  /** The whole submission, from reading the logs to the finished thread. */
  isUploading: boolean
  /**
   * Only a request: the dialog stays until the caller sets open to false, which leaves room to
   * refuse or to ask first.
   */
  onRequestClose: () => unknown
  onSubmit: () => unknown
}

export function FeedbackComposeDialog(props: FeedbackComposeDialogProps) {
  const { open, isLogin, accountEmail, feedbackTypeOptions, draft, onSubmit } = props
  const t = useI18n()
  // Lets the visible attach button click the file input that ImageFileChooser renders, as the two
  // are separate elements.
  const chooser = useRef<HTMLInputElement>(null)
  // Locked for the whole submission: what is typed meanwhile would neither be sent nor kept.
  const isSubmitting = props.isCreating || props.isUploading
  // Submit is disabled while the trimmed text is empty, so three spaces count as nothing, even
  // with pictures attached. The email field is disabled at all times, since it only shows the
  // account's address. During a submission the gallery gets no remove handler and therefore draws
  // no remove buttons.
  return (
    <QmModal
      opened={open}
      size="2xl"
      title={texts.newFeedback}
      desc={labels.feedbackDesc}
      onClose={() => void props.onRequestClose()}
      withFooter
      withFooterBorder
      footer={
        <QmButton
          size="md"
          label={texts.submit}
          loading={isSubmitting}
          disabled={!draft.draftContent.trim()}
          onClick={onSubmit}
        />
      }
    >
      <div className="space-y-4">
        {!isLogin && (
          <div role="note" className="rounded-lg bg-info/10 px-3.5 py-2.5 text-sm">
            <p className="font-medium">{t(texts.emailFollowUpTitle)}</p>
            <p className="mt-0.5 text-muted-foreground text-xs">{t(texts.emailFollowUpDescription)}</p>
          </div>
        )}
        <QmSelect
          label={labels.feedbackType}
          data={feedbackTypeOptions}
          value={draft.draftType}
          disabled={isSubmitting}
          onChange={(type) => draft.setDraftType(type as FeedbackType)}
        />
        <QmInput
          label={labels.feedbackEmail}
          placeholder={labels.feedbackEmailPlaceholder}
          startIcon={<Mail size={14} />}
          value={accountEmail}
          disabled
        />
        <QmTextarea
          label={labels.feedbackContent}
          placeholder={labels.feedbackContentPlaceholder}
          className="min-h-32"
          value={draft.draftContent}
          disabled={isSubmitting}
          onChange={draft.setDraftContent}
        />
        <QmSwitch
          label={labels.feedbackLog}
          desc={labels.feedbackLogDesc}
          value={draft.draftIncludeLog}
          disabled={isSubmitting}
          onChange={draft.setDraftIncludeLog}
        />
        <div className="space-y-3">
          <ImageFileChooser ref={chooser} onSelect={draft.selectDraftFiles} />
          <div className="flex items-center gap-3">
            <QmButton
              size="sm"
              variant="outline"
              label={texts.attachImage}
              leftSection={<Paperclip size={14} />}
              disabled={isSubmitting}
              onClick={() => chooser.current?.click()}
            />
            <p className="text-muted-foreground text-xs">{t(texts.selectedAttachmentsHint)}</p>
          </div>
          {draft.draftImages.length > 0 && (
            <AttachmentGallery
              size="sm"
              showFileName
              attachments={draft.draftImages}
              onRemoveAttachment={isSubmitting ? undefined : draft.removeDraftImage}
            />
          )}
        </div>
      </div>
    </QmModal>
  )
}
