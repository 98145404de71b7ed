/*
 * Offers the scene that new file transcriptions start from, with one selector for whisper models
 * and another for the other ASR models. DefaultScene chooses between them by the model, and both
 * write their changes straight to the stores. Whisper's values go to the default parameters in the
 * whisper store; the other engines keep their own in the config store, apart from the two values
 * they share with whisper.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { isAsrModel } from '@renderer/config/model-rules'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { useWhisperFormFields } from '@renderer/features/transcribe/fields/use-form-fields'
import { createWhisperSceneAdvancedFields } from '@renderer/features/transcribe/fields/whisper-scene-fields'
import { AsrFileSceneSelector } from '@renderer/features/transcribe/scenes/asr-scene-selector'
import { whisperOptionsOf } from '@renderer/features/transcribe/scenes/scene-rules'
import { WhisperFileSceneSelector } from '@renderer/features/transcribe/scenes/whisper-scene-selector'
import {
  TranscribeParamsFormKeyPath as Key,
  type ParamsFormValues,
} from '@renderer/features/transcribe/values/form-values'
import { useConfigActionsSelector, useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useWhisperActionsSelector, useWhisperDataSelector } from '@renderer/store/whisper.store'
import {
  matchWhisperScenePresetByValues,
  resolveWhisperParamsByScenePreset,
  resolveWhisperScenePresetStrict,
} from '@shared/constants/transcribe/whisper-scenes'
import { useMemo } from 'react'

interface SceneProps {
  modelBadgeLabel?: string
}

function WhisperScene({ modelBadgeLabel }: SceneProps) {
  const { defaultParams } = useWhisperDataSelector()
  const { setDefaultParams, setDefaultUseGPU } = useWhisperActionsSelector()
  const formFields = useWhisperFormFields({ hideFile: true, hideName: true })
  // Of the general form fields only the GPU switch and the translation to English are kept; the
  // scene's own fields follow them.
  const advancedFields = useMemo(
    () => [
      ...formFields.filter(({ key }) => key === Key.isUseGPU || key === Key.isTranslateToEnglish),
      // A part is one of a certain file.
      ...createWhisperSceneAdvancedFields({ hideTimeRange: true }),
    ],
    [formFields],
  )

  /** Values that happen to be a scene's are stored as that scene. */
  function handleWhisperSceneApplyAdvanced({ isUseGPU, version, engine, ...tuned }: ParamsFormValues) {
    // The GPU choice, version and engine are taken off first and so have no part in the match.
    // Noisy with only the GPU switched on is still noisy, while noisy changed to greedy becomes
    // 'custom'.
    const options = whisperOptionsOf(tuned)
    const scene = matchWhisperScenePresetByValues(options)
    // Both fields are written together, so fileSceneCustom is true exactly when the preset is
    // 'custom'.
    setDefaultParams({ ...options, fileScenePreset: scene, fileSceneCustom: scene === 'custom' })
    // Has its own action, as the GPU choice is no longer among the options stored above.
    setDefaultUseGPU(isUseGPU)
  }

  return (
    <WhisperFileSceneSelector<ParamsFormValues>
      {...{ advancedFields, modelBadgeLabel }}
      value={resolveWhisperScenePresetStrict(defaultParams)}
      formValue={defaultParams}
      onChange={(scene) => setDefaultParams(resolveWhisperParamsByScenePreset(scene))}
      onApplyAdvanced={handleWhisperSceneApplyAdvanced}
    />
  )
}

/** Shares the thread count and the noise reduction with whisper. */
function AsrScene({ modelBadgeLabel }: SceneProps) {
  const { threads, fileAudioDenoise } = useWhisperDataSelector().defaultParams
  const { setDefaultParams } = useWhisperActionsSelector()
  const advances = useConfigStore((store) => store.defaultAsrFileAdvances)
  const { setDefaultAsrFileAdvances } = useConfigActionsSelector()
  const maxThreads = useDeviceStore((store) => store.threads)
  return (
    <AsrFileSceneSelector
      {...{ threads, fileAudioDenoise, advances, maxThreads, modelBadgeLabel }}
      onChange={({ advances: chosen, ...shared }) => {
        // What is left after `advances` goes to the whisper store. Choosing Noisy here sets
        // fileAudioDenoise to 'light' there, while whisper's own fileScenePreset stays as it was.
        setDefaultParams(shared)
        setDefaultAsrFileAdvances(chosen)
      }}
    />
  )
}

/** Each engine has its own default scene; this is the one of the model's engine. */
export function DefaultScene({ model }: { model: string }) {
  // Two components rather than branches in one, because each calls different hooks. Going from one
  // kind of model to the other mounts the selector anew; a change within a kind keeps it.
  const Scene = isAsrModel(model) ? AsrScene : WhisperScene
  return <Scene modelBadgeLabel={resolveTranscribeModelLabel(model, useI18n())} />
}
