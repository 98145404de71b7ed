/*
 * Holds a modal form whose values stay a draft until they are confirmed. The form owns the fields,
 * while a copy in state follows it for the comparison with the initial values and for the content
 * beside the form. Changes from outside the form, by undo or by the aside, must therefore write to
 * both. Confirming validates, hands over the values and closes; cancelling asks first if something
 * would be lost.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { DISCARD_CHANGES } from '@renderer/components/dialog/question'
import { Badge } from '@renderer/components/display/badge'
import type { FormEntry } from '@renderer/components/form/field-schema'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { deepEqual } from '@shared/utils/deep-equal'
import { Info } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'

const texts = I18nKey.settings.transcription

interface SceneDraftDialogProps<Values extends object> {
  opened: boolean
  title: string
  modelBadgeLabel?: string
  desc: string
  /** Above the form. */
  notice?: ReactNode
  /** Beside the form. It may change the draft. */
  aside?: (draft: Values, change: (values: Values) => void) => ReactNode
  fields: readonly FormEntry<Values>[]
  /**
   * The starting draft, the target of undo and the measure for isModified. State reads it only on
   * mounting, so new values need a new mount, which a changed key brings about.
   */
  initialValues: Values
  /** The values can be read, not changed. */
  disabled?: boolean
  /** Gets all values, also those that no field shows. */
  onApply: (values: Values, isModified: boolean) => void
  onClose: () => void
}

/**
 * Shows its texts as given, so callers translate them first.
 */
export function SceneNotice({ title, text }: { title?: string; text: string }) {
  return (
    <div className="mb-3 flex gap-2 rounded-lg bg-info/10 p-3 text-xs">
      <Info size={14} className="mt-px shrink-0 text-info" />
      <div>
        {title && <p className="font-medium">{title}</p>}
        <p className="text-muted-foreground">{text}</p>
      </div>
    </div>
  )
}

/** Edits a draft of a scene's values. The owner hears of it only when it is confirmed. */
export function SceneDraftDialog<Values extends object>(props: SceneDraftDialogProps<Values>) {
  const { opened, desc, modelBadgeLabel, aside, fields, initialValues, disabled, onApply, onClose } = props
  const t = useI18n()
  const confirm = useConfirm()
  // Null until the form is mounted, hence the checks before each use.
  const form = useRef<FormHandle<Values>>(null)
  const [draft, setDraft] = useState(initialValues)
  // Compared by content, not by whether a field was touched: threads changed from 4 to 6 and back
  // to 4 count as unmodified, and closing asks nothing.
  const isModified = !deepEqual(draft, initialValues)

  // The form and its copy go back together; with the form alone reset, the aside could still work
  // on the old draft.
  function undo(): StatusResult {
    form.current?.reset()
    setDraft(initialValues)
    return { type: 'success', message: texts.fileSceneResetSuccess }
  }

  // The question is put only for a modified draft, and a refusal leaves the dialog open with the
  // draft intact.
  async function requestClose() {
    if (!isModified || (await confirm(DISCARD_CHANGES))) onClose()
  }

  // A read-only dialog just closes, without validation or onApply. Invalid values keep the dialog
  // open. The values are read from the form itself, and onApply runs before onClose, so the owner
  // has them by the time the dialog goes.
  function apply() {
    if (disabled) return onClose()
    if (!form.current || form.current.validate().hasErrors) return
    onApply(form.current.getValues(), isModified)
    onClose()
  }

  const title = (
    <span className="flex min-w-0 items-center gap-2">
      <span className="shrink-0">{t(props.title)}</span>
      {modelBadgeLabel && (
        <Badge variant="blue" shape="pill" className="min-w-0">
          <span className="truncate">{modelBadgeLabel}</span>
        </Badge>
      )}
    </span>
  )
  const footer = (
    <>
      <StatusButton
        size="md"
        variant={isModified ? 'warning' : 'outline'}
        label={texts.fileSceneUndoChanges}
        disabled={disabled || !isModified}
        className="mr-auto"
        onClick={undo}
      />
      <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={() => void requestClose()} />
      <QmButton size="md" label={I18nKey.common.confirm} onClick={apply} />
    </>
  )
  return (
    <QmModal
      {...{ opened, title, desc, footer }}
      size={aside ? '4xl' : 'xl'}
      scrollMode="content-fit"
      scrollAreaType="auto"
      withFooter
      withFooterBorder
      contentTestId="scene-dialog"
      onClose={requestClose}
    >
      <div className={cn(aside && 'grid grid-cols-[1fr_20rem] items-start gap-5')}>
        <div>
          {props.notice}
          <QmForm
            {...{ fields, initialValues, disabled }}
            formRef={form}
            onChange={() => form.current && setDraft(form.current.getValues())}
          />
        </div>
        {aside?.(draft, (values) => {
          // The form is updated so that its fields show the new values, the state so that the
          // aside and isModified see them.
          form.current?.setValues(values)
          setDraft(values)
        })}
      </div>
    </QmModal>
  )
}
