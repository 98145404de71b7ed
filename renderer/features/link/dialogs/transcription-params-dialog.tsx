/*
 * Lets the user check the transcription parameters of one link and then start or skip its
 * transcription. The first values are worked out from the settings, the facts about the file and
 * either planned or earlier parameters. Starting reads the form through a ref, and both starting
 * and skipping pass through the same preparing step before the store is asked to act. The dialog
 * closes without waiting for that work, so failures reach the user as notifications.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { FormNotice } from '@renderer/components/form/form-notice'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { useI18n } from '@renderer/components/text/use-i18n'
import { buildDefaultFileTranscribeFormValuesFromSettings } from '@renderer/features/transcribe/values/default-values'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { resolveFileTranscribeInitialValues } from '@renderer/features/transcribe/values/initial-values'
import { noModelText } from '@renderer/services/use-check-model'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import type { TranscribeParams } from '@shared/types/whisper'
import { useRef } from 'react'
import { fileFactsOf, runParamsOf, useLinkFormFields } from './link-form'

/** A refusal comes at once. Only without one is the start good news. */
const REFUSAL_MS = 300

interface TranscriptionParamsDialogProps {
  opened: boolean
  task: LinkTranscriptionTask
  onClose: () => void
  /** Of the last transcription. What the user has planned for this one comes first. */
  earlierParams?: TranscribeParams | null
  /**
   * Without it the footer has no skip button. Left out, it counts as true.
   */
  allowSkipTranscription?: boolean
}

const { linkTranscription: TEXTS } = I18nKey

/** Starts the transcription of a link whose file is here. It serves one opening. */
export function TranscriptionParamsDialog(props: TranscriptionParamsDialogProps) {
  const { opened, task, onClose, earlierParams, allowSkipTranscription = true } = props
  const t = useI18n()
  const { getTask, prepareTranscription, startTranscription, skipTranscription } = useLinkTranscriptionActionsSelector()
  const { fields, hasAnyModelOptions } = useLinkFormFields(task)
  const form = useRef<FormHandle<TranscribeFormValues>>(null)
  const canStart = Boolean(task.downloadedFilePath)

  const file = fileFactsOf(task)
  // A plan that only skips has no parameters, so this is undefined and the earlier ones are used.
  const planned = task.initialTranscriptionPlan?.transcriptionParams as TranscribeParams | undefined
  const initialValues = resolveFileTranscribeInitialValues({
    defaultFormValues: buildDefaultFileTranscribeFormValuesFromSettings(file),
    file,
    initParams: planned ?? earlierParams,
  })

  /** One that has ended is made ready first: the main process may know it from the history alone. */
  async function afterPreparing(work: () => Promise<void>): Promise<void> {
    // A task the store does not find gives undefined here, which also differs from the awaited
    // status, so it is prepared too. The work must come second, and a failed preparation keeps it
    // from running.
    if (getTask(task.id)?.status !== Status.PrepareTranscription) await prepareTranscription(task.id)
    await work()
  }

  function start() {
    if (!form.current || form.current.validate().hasErrors || !canStart) return
    if (!hasAnyModelOptions) return void sendWarning(noModelText())
    // An object, since the failure handler and the timer below must see the same flag. A refusal
    // after 100 ms sets it before the timer looks at 300 ms, so only the error is shown.
    const run = { isRefused: false }
    // Read before `onClose`, as the form may be gone once the dialog closes.
    const runParams = runParamsOf(form.current.getValues(), task)
    afterPreparing(() => startTranscription(task.id, runParams)).catch(() => {
      run.isRefused = true
      sendError(TEXTS.operationErrors.startTranscriptionFailed)
    })
    setTimeout(() => run.isRefused || sendSuccess(TEXTS.status.transcribing, { variant: 'hud' }), REFUSAL_MS)
    onClose()
  }

  function skip() {
    // Skipping needs neither valid form values nor a model, so nothing is checked here; the button
    // itself is disabled without a file.
    afterPreparing(() => skipTranscription(task.id)).catch(() =>
      sendError(TEXTS.operationErrors.skipTranscriptionFailed),
    )
    onClose()
  }

  const footer = (
    <>
      {allowSkipTranscription && (
        <QmTooltipButton
          size="md"
          variant="outline"
          className="mr-auto"
          label={TEXTS.skipTranscription}
          tooltip={TEXTS.batch.skipHint}
          disabled={!canStart}
          onClick={skip}
        />
      )}
      <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={onClose} />
      <QmButton size="md" label={TEXTS.startTranscription} disabled={!canStart} onClick={start} />
    </>
  )

  // The form's key turns from "false" to "true" once a model can be chosen, so React mounts a new
  // form instead of updating the old one.
  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      size="xl"
      title={I18nKey.params.modalTitle}
      desc={TEXTS.needsInput.defaultMessage}
      scrollMode="content-fit"
      withFooter
      withFooterBorder
      footer={footer}
    >
      <QmForm
        key={String(hasAnyModelOptions)}
        formRef={form}
        fields={fields}
        disabled={!canStart}
        initialValues={initialValues}
      />
      {!hasAnyModelOptions && <FormNotice className="mt-3">{t(noModelText())}</FormNotice>}
    </QmModal>
  )
}
