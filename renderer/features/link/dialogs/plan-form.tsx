/*
 * Shows the transcription parameters of one link and reports each edit together with the id of its
 * task. The values themselves live with the caller: a draft comes in, edits go out, and the
 * defaults fill in where there is no draft. The memo at the end keeps unrelated changes to the
 * task from rendering the form again.
 */
import { FormNotice } from '@renderer/components/form/form-notice'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { noModelText } from '@renderer/services/use-check-model'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { memo, type RefObject } from 'react'
import { defaultsOf, durationOf, useLinkFormFields } from './link-form'

const { linkTranscription: TEXTS } = I18nKey

interface PlanFormProps {
  task: LinkTranscriptionTask
  /** Else the link is only downloaded, and its parameters do not count. */
  isTranscribed: boolean
  formRef: RefObject<FormHandle<TranscribeFormValues> | null>
  /** What the user has changed. */
  draft: TranscribeFormValues | undefined
  /**
   * The memo does not compare this function, so the form may go on calling one from an earlier
   * render. It should build on the previous state, not on values captured when it was made.
   */
  onChange: (taskId: string, values: TranscribeFormValues) => void
}

function Form({ task, isTranscribed, formRef, draft, onChange }: PlanFormProps) {
  const t = useI18n()
  // A length of 0 hides the time range. Once the length is known, the memo lets that render
  // through and the field can appear.
  const { fields, hasAnyModelOptions } = useLinkFormFields(task)
  // The key mounts the form anew for another task, or when models become available or run out, so
  // it starts again from the draft or the defaults. A changed length is not in the key and leaves
  // the form mounted. On a change the full values from the form handle are preferred, and those
  // from the event serve only when there is no handle yet. For a skipped link the fields are
  // disabled as well as covered.
  return (
    <div className="relative min-h-0 flex-1">
      <ScrollArea className="h-full">
        <QmForm
          key={`${task.id} ${hasAnyModelOptions}`}
          className="px-5 py-3"
          formRef={formRef}
          fields={fields}
          disabled={!isTranscribed}
          initialValues={draft ?? defaultsOf(task)}
          onChange={(values) => onChange(task.id, formRef.current?.getValues() ?? values)}
        />
        {!hasAnyModelOptions && <FormNotice className="mx-5 mb-3">{t(noModelText())}</FormNotice>}
      </ScrollArea>
      {!isTranscribed && (
        <div className="absolute inset-0 grid place-items-center bg-popover/95 px-8 text-center">
          <div className="max-w-xs space-y-1">
            <p className="font-semibold text-base">{t(TEXTS.skipTranscription)}</p>
            <p className="text-muted-foreground text-sm">{t(TEXTS.batch.skipOverlay)}</p>
          </div>
        </div>
      )}
    </div>
  )
}

/** How the shown link is to be transcribed. Of all that changes while links are read, only its length concerns it. */
export const PlanForm = memo(
  Form,
  (before, now) =>
    before.task.id === now.task.id &&
    durationOf(before.task) === durationOf(now.task) &&
    before.isTranscribed === now.isTranscribed &&
    before.draft === now.draft,
)
