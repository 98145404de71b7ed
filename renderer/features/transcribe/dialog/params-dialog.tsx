/*
 * Shows the transcription form in a modal and turns a confirmation into a queued task. Confirming
 * validates the form, checks that a model can be chosen, and hands the values to
 * startTranscription with the attempt of this opening. The store says whether the dialog is open
 * and for which opening, which matters once a slow conversion has finished.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { FormNotice } from '@renderer/components/form/form-notice'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { useI18n } from '@renderer/components/text/use-i18n'
import { OBS_LOGGER } from '@renderer/services/log'
import { noModelText } from '@renderer/services/use-check-model'
import { useStreamStore, useTranscribeParamsActions, useTranscribeParamsData } from '@renderer/store/stream.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { useRef } from 'react'
import type { TranscribeFormValues } from '../values/form-values'
import { type Attempt, startTranscription } from './start-transcription'
import { useParamsForm } from './use-params-form'

/** Serves one opening. */
export function ParamsDialog() {
  const t = useI18n()
  const { opened, opening, file, media } = useTranscribeParamsData()
  const { closeModal } = useTranscribeParamsActions()
  const { hasAnyModelOptions, ...formProps } = useParamsForm()
  const form = useRef<FormHandle<TranscribeFormValues>>(null)
  // A ref, because startTranscription writes the created note into this object. A second
  // confirmation after a failed start finds it there, and no render is needed for it.
  const attempt = useRef<Attempt>({ fileType: file.type, existing: media?.entity })

  /** Converting a long file takes a while, and by then the dialog may be closed, or about the next one. */
  function isStillOpen(): boolean {
    // Read from the store at the time of the call: the values of the render are frozen in the
    // closure and would still say "open" after the wait.
    const now = useStreamStore.getState()
    return now.opened && now.opening === opening
  }

  async function confirm(): Promise<boolean> {
    if (!form.current) return false
    const { hasErrors, errors } = form.current.validate()
    if (hasErrors) {
      OBS_LOGGER.debug({ event: 'params.modal.validate', message: 'The parameters are not valid', extra: { errors } })
      return false
    }
    // Without this check the form could pass validation with no model to run.
    if (!hasAnyModelOptions) {
      sendWarning(noModelText())
      return false
    }
    // True lets the modal close. The second check keeps a late success from closing the dialog of
    // another opening, and a failed start answers false, so the form stays with its values.
    return (await startTranscription(form.current.getValues(), attempt.current, isStillOpen)) && isStillOpen()
  }

  return (
    <QmModal
      opened={opened}
      title={I18nKey.params.modalTitle}
      desc={media && <span className="line-clamp-1 break-all">{file.fileName}</span>}
      size="xl"
      scrollMode="content-fit"
      scrollAreaType="auto"
      withFooter
      withFooterBorder
      onClose={closeModal}
      onConfirm={confirm}
    >
      {/* The first model to arrive starts the form afresh, with that model chosen. */}
      <QmForm key={String(hasAnyModelOptions)} {...formProps} formRef={form} />
      {!hasAnyModelOptions && <FormNotice className="mt-3">{t(noModelText())}</FormNotice>}
    </QmModal>
  )
}
