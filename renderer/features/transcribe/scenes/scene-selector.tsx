/*
 * Joins the scene list and the dialog into one control and decides which of the two a user action
 * leads to. Named scenes go straight to the owner, while tuning opens the dialog on a copy of the
 * current values. The opening hook keeps that copy and numbers each opening.
 */
import { I18nKey } from '@shared/i18n/keys'
import type { FileScenePreset } from '@shared/types/whisper'
import { asrFileSceneOptionKeys, SceneSelectorControl } from './scene-control'
import { SceneDialog, type SceneEditing, type SceneOpening } from './scene-dialog'
import { useSceneOpening } from './use-scene-opening'

interface SceneSelectorProps<Values extends object> extends SceneEditing<Values> {
  scene: FileScenePreset
  /** What the dialog starts from. */
  values: Values
  onPick: (scene: FileScenePreset) => void
  disabled?: boolean
}

/**
 * Being disabled outranks the scene, since the values can then only be viewed.
 */
function actionTooltip(scene: FileScenePreset, disabled?: boolean): string {
  if (disabled) return I18nKey.settings.transcription.realtimeViewConfig
  return scene === 'custom' ? I18nKey.common.configureSettings : I18nKey.settings.transcription.fileSceneTuneTooltip
}

/** What the selectors of both engines share. A scene becomes custom only through a confirmed dialog. */
export function SceneSelector<Values extends object>(props: SceneSelectorProps<Values>) {
  const { scene, values, onPick, disabled, ...editing } = props
  const { open, dialog } = useSceneOpening<SceneOpening<Values>>()
  // The deep copy keeps the draft apart from the owner's nested objects. Values must be plain
  // data, because structuredClone throws on functions.
  const tune = () => open({ scene, initialValues: structuredClone(values) })

  // Choosing 'custom' from a named scene reports nothing yet, so cancelling leaves the old scene
  // in place. The serial as key mounts a new dialog for each opening, so no draft or shown
  // assistant carries over; between openings the closed dialog stays rendered.
  return (
    <>
      <SceneSelectorControl
        label={I18nKey.settings.transcription.fileSherpaScene}
        options={asrFileSceneOptionKeys}
        value={scene}
        disabled={disabled}
        actionTooltip={actionTooltip(scene, disabled)}
        onActionClick={tune}
        onChange={(picked) => (picked === 'custom' && scene !== 'custom' ? tune() : onPick(picked))}
      />
      {dialog && <SceneDialog key={dialog.serial} {...editing} {...dialog} />}
    </>
  )
}
