/*
 * Edits the values of one scene in a modal form. The form holds the draft, and the dialog reads it
 * through a ref; its own state records only whether the draft differs from the initial values.
 * Confirming validates the draft, hands it to the owner and closes. Cancelling and closing the
 * modal share one path, which asks before changes are dropped.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Badge } from '@renderer/components/display/badge'
import type { FormEntry } from '@renderer/components/form/field-schema'
import { QmForm } from '@renderer/components/form/qm-form'
import type { FormHandle } from '@renderer/components/form/use-form'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { FileScenePreset } from '@shared/types/whisper'
import { deepEqual } from '@shared/utils/deep-equal'
import { Info } from 'lucide-react'
import { useRef, useState } from 'react'
import { asrFileSceneOptionKeys } from './scene-control'

const texts = I18nKey.settings.transcription

export interface SceneOpening<Values> {
  /**
   * Selects the texts: `custom` gets its own hint and notice, while other scenes are named as the
   * origin of the draft.
   */
  scene: FileScenePreset
  initialValues: Values
}

export interface SceneEditing<Values extends object> {
  fields: readonly FormEntry<Values>[]
  /**
   * No badge is shown when this is absent.
   */
  modelBadgeLabel?: string
  /** Gets all values, also those that no field shows. */
  onApply: (values: Values) => void
}

interface SceneDialogProps<Values extends object> extends SceneOpening<Values>, SceneEditing<Values> {
  opened: boolean
  onClose: () => void
}

/**
 * Shows its strings as they are, so callers translate them first.
 */
function Notice({ title, text }: { title?: string; text: string }) {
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

/**
 * Has something to undo only while the draft is modified; otherwise it is disabled and loses its
 * warning colour.
 */
function SceneDraftUndoButton({ dirty, onClick }: { dirty: boolean; onClick: () => StatusResult }) {
  return (
    <StatusButton
      size="md"
      variant={dirty ? 'warning' : 'outline'}
      label={texts.fileSceneUndoChanges}
      disabled={!dirty}
      className="mr-auto"
      onClick={onClick}
    />
  )
}

/** Edits a draft of a scene's values. The owner hears of it only when it is confirmed. */
export function SceneDialog<Values extends object>(props: SceneDialogProps<Values>) {
  const { scene, initialValues, fields, modelBadgeLabel, opened, onApply, onClose } = props
  const t = useI18n()
  const confirm = useConfirm()
  // Null until the form is mounted, hence the checks wherever it is read.
  const form = useRef<FormHandle<Values>>(null)
  // Follows the content, not the number of edits: a value changed from 5 to 6 and back to 5 counts
  // as unmodified again.
  const [isModified, setIsModified] = useState(false)
  const isCustom = scene === 'custom'
  // Fills the `preset` placeholder of the texts that name the scene.
  const source = { preset: t(asrFileSceneOptionKeys[scene].label) }

  function undo(): StatusResult {
    form.current?.reset()
    // Set here directly, so that the flag is right even if a reset does not reach the form's
    // `onChange`.
    setIsModified(false)
    return { type: 'success', message: texts.fileSceneResetSuccess }
  }

  // An unmodified draft closes without a question. Otherwise the dialog stays open until the
  // answer, and a refusal leaves the draft as it is.
  async function requestClose() {
    const question = { title: I18nKey.alert.confirm.discard, body: I18nKey.alert.warning.unsavedChanges }
    if (!isModified || (await confirm({ ...question, actionButtonVariant: 'destructive' }))) onClose()
  }

  function apply() {
    // On a validation error nothing is handed over and the dialog stays open, so the entries can
    // be corrected.
    if (!form.current || form.current.validate().hasErrors) return
    // Comes before closing: if the owner's handler throws, the dialog stays open with its draft. A
    // promise from it would not be awaited.
    onApply(form.current.getValues())
    onClose()
  }

  const title = (
    <span className="flex items-center gap-2">
      {t(texts.fileSherpaScene)}
      {modelBadgeLabel && (
        <Badge variant="blue" shape="pill">
          {modelBadgeLabel}
        </Badge>
      )}
    </span>
  )
  const footer = (
    <>
      <SceneDraftUndoButton dirty={isModified} onClick={undo} />
      <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={() => void requestClose()} />
      <QmButton size="md" label={I18nKey.common.confirm} onClick={apply} />
    </>
  )
  return (
    <QmModal
      {...{ opened, title, footer }}
      desc={isCustom ? texts.fileSceneCustomHint : t(texts.fileSceneDraftFromSceneDesc, source)}
      size="xl"
      scrollMode="content-fit"
      scrollAreaType="auto"
      withFooter
      withFooterBorder
      contentTestId="scene-dialog"
      onClose={requestClose}
    >
      {isCustom ? (
        <Notice text={t(texts.realtimeParamsRiskNotice)} />
      ) : (
        <Notice title={t(texts.fileSceneDraftFromSceneTitle, source)} text={t(texts.fileSceneDraftFromSceneHint)} />
      )}
      <QmForm
        {...{ fields, initialValues }}
        formRef={form}
        onChange={() => setIsModified(!deepEqual(form.current?.getValues(), initialValues))}
      />
    </QmModal>
  )
}
