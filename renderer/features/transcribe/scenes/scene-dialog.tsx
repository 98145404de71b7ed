/*
 * Wraps the general draft dialog with what belongs to scenes: a title, a notice on where the
 * values come from, and the assistant beside the form. The draft itself lives in SceneDraftDialog,
 * which lends it to the assistant through the aside callback. A proposal is merged into that draft
 * and still has to be confirmed like an edit by hand.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import type { FormEntry } from '@renderer/components/form/field-schema'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { I18nKey } from '@shared/i18n/keys'
import type { FileScenePreset } from '@shared/types/whisper'
import { lazy, Suspense, useState } from 'react'
import type { ParamAssistantPanelProps } from '../assistant/param-assistant-panel'
import { withPatch } from '../assistant/with-patch'
import { asrFileSceneOptionKeys } from './scene-control'
import { SceneDraftDialog, SceneNotice } from './scene-draft-dialog'

const texts = I18nKey.settings.transcription
const assistantTexts = I18nKey.transcription.assistant
/**
 * lazy needs a module with a default export, so the named export is wrapped as one. The panel's
 * code is requested when it is first rendered, not when the dialog opens.
 */
const ParamAssistantPanel = lazy(async () => ({
  default: (await import('../assistant/param-assistant-panel')).ParamAssistantPanel,
}))

/**
 * What is fixed at the moment of opening. The dialog goes on with these even if the owner's scene
 * or values change meanwhile.
 */
export interface SceneOpening<Values> {
  scene: FileScenePreset
  initialValues: Values
}

/**
 * What does not depend on a single opening and comes from the owner at each render.
 */
export interface SceneEditing<Values extends object> {
  fields: readonly FormEntry<Values>[]
  modelBadgeLabel?: string
  onApply: (values: Values) => void
  assistant: Pick<ParamAssistantPanelProps, 'mode' | 'maxThreads' | 'audioDurationSec'>
  /** What a proposal changes beside the values that it names. */
  markCustom?: (values: Values) => Values
}

interface SceneDialogProps<Values extends object> extends SceneOpening<Values>, SceneEditing<Values> {
  opened: boolean
  onClose: () => void
}

/** The values with which files are transcribed, and in development builds an assistant that proposes some. */
export function SceneDialog<Values extends object>(props: SceneDialogProps<Values>) {
  // Without markCustom a proposal changes just the values that it names. The rest of the props
  // goes to the draft dialog untouched.
  const { scene, assistant, markCustom = (values) => values, ...dialog } = props
  const t = useI18n()
  const [isAssistantShown, setIsAssistantShown] = useState(false)
  const isCustom = scene === 'custom'
  // Fills in the scene's name in the texts that say which scene the draft came from.
  const source = { preset: t(asrFileSceneOptionKeys[scene].label) }

  const notice = (
    <>
      {CONFIG.isDev && (
        <QmButton
          size="sm"
          variant="outline"
          label={isAssistantShown ? assistantTexts.hide : assistantTexts.show}
          className="mb-3"
          onClick={() => setIsAssistantShown(!isAssistantShown)}
        />
      )}
      {isCustom ? (
        <SceneNotice text={t(texts.realtimeParamsRiskNotice)} />
      ) : (
        <SceneNotice
          title={t(texts.fileSceneDraftFromSceneTitle, source)}
          text={t(texts.fileSceneDraftFromSceneHint)}
        />
      )}
    </>
  )
  // The patch is applied to the draft as it stands, so earlier edits by hand survive unless the
  // patch names the same value. markCustom runs last and sees the merged result.
  const aside = (draft: Values, change: (values: Values) => void) => (
    <Suspense>
      <ParamAssistantPanel
        {...assistant}
        scene={scene}
        currentValues={draft}
        onApplyPatch={(patch) => change(markCustom(withPatch(draft, patch)))}
      />
    </Suspense>
  )
  return (
    <SceneDraftDialog
      {...dialog}
      title={texts.fileSherpaScene}
      desc={isCustom ? texts.fileSceneCustomHint : t(texts.fileSceneDraftFromSceneDesc, source)}
      notice={notice}
      aside={isAssistantShown ? aside : undefined}
    />
  )
}
