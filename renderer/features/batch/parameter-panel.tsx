/*
 * Shows the transcription settings of one file in a batch and can pass them on to all files. The
 * form holds the values while the user edits; file.params only fills it at the start, and each
 * change is reported through onChange with the file's id. The panel reaches into the form by its
 * handle, to check it or to read its current values, so whatever uses the handle must allow for a
 * form that is not drawn yet.
 */
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import type { FormEntry } from '@renderer/components/form/field-schema'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { isAdviceToUseGpuModel } from '@renderer/config/model-rules'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { I18nKey } from '@shared/i18n/keys'
import { memo, useDeferredValue, useEffect, useRef } from 'react'
import type { BatchTranscribeFile } from './batch-files'

const TEXTS = I18nKey.transcription.batchTranscribe

interface ParameterPanelProps {
  file: BatchTranscribeFile
  fileCount: number
  fields: readonly FormEntry<TranscribeFormValues>[]
  /**
   * An edit reports true without a check by the panel; only the button for all files passes on the
   * result of a validation.
   */
  onChange(fileId: string, values: TranscribeFormValues, isValid: boolean): void
  /**
   * Gets only the id, so the values to copy must have been reported through onChange before.
   */
  onApplyToAll(fileId: string): void
}

export function NoFileSelected() {
  const t = useI18n()
  return <DialogEmptyState className="flex-1" title={t(TEXTS.pleaseSelectFile)} description={t(TEXTS.selectFileHint)} />
}

/** Give it the file's id as its key: the form reads the values once. */
export const ParameterPanel = memo(function ParameterPanel(props: ParameterPanelProps) {
  const { file, fileCount, fields, onChange, onApplyToAll } = props
  const t = useI18n()
  const form = useRef<FormHandle<TranscribeFormValues>>(null)
  const needsGpu = isAdviceToUseGpuModel(file.params.model) && !file.params.isUseGPU

  // The form is the dearest part of the dialog. Drawn in a turn of its own, it holds up neither a click nor the opening.
  const showsForm = useDeferredValue(true, false)

  // The handle is empty until the form is drawn, hence the wait for showsForm. A file that already
  // has the status 'error' then shows its messages at once, without an edit.
  useEffect(() => {
    if (showsForm && file.status === 'error') form.current?.validate()
  }, [showsForm, file.status])

  function applyToAll(): StatusResult {
    // The comparison with false makes a missing form count as invalid: the optional chain then
    // gives undefined, and nothing is applied.
    const isValid = form.current?.validate().hasErrors === false
    // Comes before the check of isValid, so faulty values are reported too, and before
    // onApplyToAll, which relies on the newest values.
    if (form.current) onChange(file.id, form.current.getValues(), isValid)
    if (!isValid) return { type: 'error', message: I18nKey.error.pleaseTryAgain }
    onApplyToAll(file.id)
    return { type: 'success', message: TEXTS.messages.paramsApplied }
  }

  return (
    <section className="flex min-w-0 flex-1 flex-col pt-3">
      <header className="flex h-8 shrink-0 items-center justify-between gap-3 px-5">
        <h3 className="font-medium text-sm">{t(TEXTS.parameterConfig)}</h3>
        {fileCount > 1 && (
          <StatusButton
            variant="outline"
            size="xs"
            label={TEXTS.applyToAllFiles}
            tooltip={TEXTS.applyToAllFilesHint}
            onClick={applyToAll}
          />
        )}
      </header>
      <ScrollArea className="min-h-0 flex-1">
        {showsForm && (
          <QmForm
            className="px-5 py-3"
            formRef={form}
            fields={fields}
            initialValues={file.params}
            defaultWarningMessages={needsGpu ? [I18nKey.warning.adviceToSwitchGPU] : []}
            // Only the form's own values hold what a field's effect wrote, such as the language of a new model.
            onChange={(values) => onChange(file.id, form.current?.getValues() ?? values, true)}
          />
        )}
      </ScrollArea>
    </section>
  )
})
