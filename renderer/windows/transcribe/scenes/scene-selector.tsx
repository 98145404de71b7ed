/*
 * Shows the control for picking a scene and, once asked for, the dialog in which its values are
 * tuned. The action button opens the dialog for the current scene, and so does picking "custom"
 * while another scene is active; any other pick goes straight to `onPick`.
 */
import { I18nKey } from '@shared/i18n/keys'
import type { FileScenePreset } from '@shared/types/whisper'
import { useState } from 'react'
import { FileSceneSelectorControl } from './scene-control'
import { SceneDialog, type SceneEditing, type SceneOpening } from './scene-dialog'

interface SceneSelectorProps<Values extends object> extends SceneEditing<Values> {
  scene: FileScenePreset
  /** What the dialog starts from. */
  values: Values
  onPick: (scene: FileScenePreset) => void
  disabled?: boolean
}

function actionTooltip(scene: FileScenePreset, disabled?: boolean): string {
  if (disabled) return I18nKey.settings.transcription.realtimeViewConfig
  return scene === 'custom' ? I18nKey.common.configureSettings : I18nKey.settings.transcription.fileSceneTuneTooltip
}

/** What the selectors of both engines share. A scene becomes custom only through a confirmed dialog. */
export function SceneSelector<Values extends object>(props: SceneSelectorProps<Values>) {
  const { scene, values, onPick, disabled, ...editing } = props
  const [opening, setOpening] = useState<SceneOpening<Values> & { serial: number }>()
  // Kept apart from `opening`, which stays set after closing, so the dialog remains mounted and is
  // merely told that it is closed.
  const [opened, setOpened] = useState(false)

  function open() {
    // The copy keeps later changes of the form out of an open dialog. Each opening raises the
    // serial, which is the dialog's key, so React mounts a fresh dialog instead of reusing the
    // state of the last one.
    setOpening({ scene, initialValues: structuredClone(values), serial: (opening?.serial ?? 0) + 1 })
    setOpened(true)
  }

  return (
    <>
      <FileSceneSelectorControl
        value={scene}
        disabled={disabled}
        actionTooltip={actionTooltip(scene, disabled)}
        onActionClick={open}
        onChange={(picked) => (picked === 'custom' && scene !== 'custom' ? open() : onPick(picked))}
      />
      {opening && (
        <SceneDialog
          key={opening.serial}
          {...editing}
          scene={opening.scene}
          initialValues={opening.initialValues}
          opened={opened}
          onClose={() => setOpened(false)}
        />
      )}
    </>
  )
}
