/*
 * Fits the shared scene selector to the form of the Whisper parameters. Picks pass through
 * unchanged, while values applied in the dialog are laid over the whole form value before the
 * owner gets them.
 */
import type { FormEntry } from '@renderer/components/form/field-schema'
import type { FileScenePreset } from '@shared/types/whisper'
import type { ParamsFormValues } from '../values/form-values'
import { SceneSelector } from './scene-selector'

interface WhisperFileSceneSelectorProps<Values extends ParamsFormValues> {
  value: FileScenePreset
  onChange: (scene: FileScenePreset) => void
  /** The owner decides which scene these values are. */
  onApplyAdvanced: (values: Values) => void
  formValue: Values
  advancedFields: readonly FormEntry<ParamsFormValues>[]
  disabled?: boolean
  modelBadgeLabel?: string
}

/**
 * The shared selector knows only `ParamsFormValues`. Spreading `formValue` first keeps the fields
 * that a wider `Values` adds, and the tuned values win where both have a key.
 */
export function WhisperFileSceneSelector<Values extends ParamsFormValues>(
  props: WhisperFileSceneSelectorProps<Values>,
) {
  return (
    <SceneSelector<ParamsFormValues>
      scene={props.value}
      values={props.formValue}
      fields={props.advancedFields}
      disabled={props.disabled}
      modelBadgeLabel={props.modelBadgeLabel ?? props.formValue.model}
      onPick={props.onChange}
      onApply={(tuned) => props.onApplyAdvanced({ ...props.formValue, ...tuned })}
    />
  )
}
