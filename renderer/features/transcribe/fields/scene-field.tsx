/*
 * Shows the scene chooser that fits the current model and writes its choice back to the form. The
 * field passes its limits to a component, which picks the speech model selector or the whisper one
 * from the form's values. Both report through one `write` function, since a scene changes several
 * values at once and not just the field's own.
 */
import { type FieldRenderProps, type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { useI18n } from '@renderer/components/text/use-i18n'
import { isAsrModel } from '@renderer/config/model-rules'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { resolveWhisperScenePresetStrict } from '@shared/constants/transcribe/whisper-scenes'
import { I18nKey } from '@shared/i18n/keys'
import { useMemo } from 'react'
import { AsrFileSceneSelector } from '../scenes/asr-scene-selector'
import { whisperOptionsOf, whisperSceneChange, withTunedWhisperScene } from '../scenes/scene-rules'
import { WhisperFileSceneSelector } from '../scenes/whisper-scene-selector'
import { type ParamsFormValues, TranscribeParamsFormKeyPath } from '../values/form-values'
import { labelled } from './field-parts'
import { createWhisperSceneAdvancedFields } from './whisper-scene-fields'

/**
 * Facts about the machine and the file, which the form's values don't carry.
 */
interface Limits {
  maxThreads: number
  fileDuration?: number
  hideTimeRange?: boolean
}

export const sceneField = (limits: Limits): FieldSchema<ParamsFormValues> => ({
  key: TranscribeParamsFormKeyPath.fileScenePreset,
  type: FieldType.Component,
  ...labelled(I18nKey.settings.transcription.fileSherpaScene),
  // Rendering a component, not calling a function, gives the hooks below a place to run.
  render: (field) => <SceneOfModel {...field} {...limits} />,
})

function SceneOfModel(props: FieldRenderProps<ParamsFormValues> & Limits) {
  const { formValue, form, onChange, disabled, maxThreads, fileDuration, hideTimeRange } = props
  const { model, asr } = formValue
  const common = {
    audioDurationSec: fileDuration,
    disabled,
    modelBadgeLabel: resolveTranscribeModelLabel(model, useI18n()),
  }
  // Keeps the same list between renders until the duration or the flag changes. It stands before
  // the model branch because hooks must run in the same order for every model.
  const advancedFields = useMemo(
    () => createWhisperSceneAdvancedFields({ fileDuration, hideTimeRange }),
    [fileDuration, hideTimeRange],
  )

  // The values are set first and the preset is read afterwards; the other way round, `onChange`
  // would put the old preset back.
  function write(change: Partial<ParamsFormValues>) {
    form.setValues(change)
    // The form's owner hears only of changes that pass through a field.
    onChange(form.getValues().fileScenePreset)
  }

  // Denoising lives beside the `asr` block, not in it, so it is split off, and the remaining
  // changes are merged over the old block. A speech model without that block falls through to the
  // whisper selector.
  if (asr && isAsrModel(model)) {
    return (
      <AsrFileSceneSelector
        {...common}
        maxThreads={maxThreads}
        threads={asr.threads}
        advances={asr.advances}
        fileAudioDenoise={formValue.fileAudioDenoise}
        onChange={({ fileAudioDenoise, ...change }) => write({ fileAudioDenoise, asr: { ...asr, ...change } })}
      />
    )
  }
  // The scene is worked out from the current options and not read from `fileScenePreset`, so it
  // tells what the values really match. Tuned values are applied with this scene as their starting
  // point.
  const scene = resolveWhisperScenePresetStrict(whisperOptionsOf(formValue))
  return (
    <WhisperFileSceneSelector
      {...common}
      {...{ formValue, advancedFields }}
      value={scene}
      onChange={(picked) => write(whisperSceneChange(picked))}
      onApplyAdvanced={(tuned) => write(withTunedWhisperScene(tuned, scene))}
    />
  )
}
