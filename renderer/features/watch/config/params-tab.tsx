/*
 * Shows the transcription form for a watched folder, without the file and name fields, since the
 * files come from the folder. No change handler is passed to the form, so the owner gets at the
 * entered values through formRef when it saves.
 */
import { FormNotice } from '@renderer/components/form/form-notice'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useTranscribeFormFields } from '@renderer/features/transcribe/fields/use-form-fields'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { noModelText } from '@renderer/services/use-check-model'
import { I18nKey } from '@shared/i18n/keys'
import type { RefObject } from 'react'

interface ParamsTabProps {
  initialValues: TranscribeFormValues
  formRef: RefObject<FormHandle<TranscribeFormValues> | null>
}

/** How the files of a folder are transcribed. */
export function ParamsTab({ initialValues, formRef }: ParamsTabProps) {
  const t = useI18n()
  const fields = useTranscribeFormFields({ hideFile: true, hideName: true })
  // Without a model the form stays usable and only gains a notice. It is saving that turns down a
  // new folder when no model is downloaded.
  const hasModel = useModelOptions(true).availableModelCount > 0
  return (
    <div className="space-y-4">
      <p className="text-muted-foreground text-sm">{t(I18nKey.watch.transcribeParamsDesc)}</p>
      <QmForm fields={fields} initialValues={initialValues} formRef={formRef} />
      {!hasModel && <FormNotice>{t(noModelText())}</FormNotice>}
    </div>
  )
}
