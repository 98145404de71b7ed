/*
 * Adapts the shared scene selector to a whisper form, whose values already have the shape that the
 * dialog edits. Picks and confirmed values are passed to the owner, which keeps the form.
 */
import type { FormEntry } from '@renderer/components/form/field-schema'
import { useDeviceStore } from '@renderer/store/devices.store'
import type { FileScenePreset } from '@shared/types/whisper'
import type { ParamsFormValues } from '../values/form-values'
import { SceneSelector } from './scene-selector'

interface WhisperFileSceneSelectorProps<Values extends ParamsFormValues> {
  value: FileScenePreset
  onChange: (scene: FileScenePreset) => void
  /** The owner decides which scene these values are. */
  onApplyAdvanced: (values: Values) => void
  /**
   * Serves as the dialog's starting values and as the base for what it returns.
   */
  formValue: Values
  advancedFields: readonly FormEntry<ParamsFormValues>[]
  disabled?: boolean
  modelBadgeLabel?: string
  audioDurationSec?: number
}

export function WhisperFileSceneSelector<Values extends ParamsFormValues>(
  props: WhisperFileSceneSelectorProps<Values>,
) {
  // The device's thread count is the limit given to the assistant.
  const maxThreads = useDeviceStore((store) => store.threads)
  // The dialog is typed for ParamsFormValues only, so the tuned values are laid over the whole
  // form value to keep the fields that a wider Values type adds. The model's name is the badge
  // when no label is given.
  return (
    <SceneSelector<ParamsFormValues>
      scene={props.value}
      values={props.formValue}
      fields={props.advancedFields}
      disabled={props.disabled}
      assistant={{ mode: 'whisper', maxThreads, audioDurationSec: props.audioDurationSec }}
      modelBadgeLabel={props.modelBadgeLabel ?? props.formValue.model}
      onPick={props.onChange}
      onApply={(tuned) => props.onApplyAdvanced({ ...props.formValue, ...tuned })}
    />
  )
}
