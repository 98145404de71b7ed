/*
 * Keeps dependent form values in step when the model, the language or the GPU switch changes. The
 * effects take the values after the change, write corrections through `setValues`, and those for
 * the model and the GPU return a warning for the form to show. The `asr` block remembers the
 * language that the user chose, so a model that forces another one doesn't lose it. The GPU advice
 * also serves the dialog when it opens.
 */
import type { FieldEffectResult } from '@renderer/components/form/field-schema'
import type { FormHandle } from '@renderer/components/form/use-form'
import {
  isAdviceToUseGpuModel,
  isAsrModel,
  isEnabledTryOutputSimplified,
  isLanguageSelectableForModel,
  languageForModel,
  shouldDisabledLanguage,
} from '@renderer/config/model-rules'
import { useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { I18nKey } from '@shared/i18n/keys'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { WhisperLanguage } from '@shared/types/enums'
import type { AsrFileAdvances } from '@shared/types/whisper'
import { modelAcceptsLanguage } from '../options/language-options'
import { engineOfModel, type ParamsFormValues } from '../values/form-values'

// What keeps the values consistent when the user changes the model, the language or the GPU switch.

type Form = Pick<FormHandle<ParamsFormValues>, 'setValues'>

const { adviceToSwitchGPU, adviceNoGPU } = I18nKey.warning
/**
 * Both advices are listed for clearing whatever the outcome, so an old one doesn't stay beside its
 * successor. Without a key, no new warning is given.
 */
const onlyWarning = (i18nKey?: string): FieldEffectResult => ({
  i18nKey,
  clearMessages: [adviceToSwitchGPU, adviceNoGPU],
})

export function gpuAdviceFor({ model, isUseGPU }: ParamsFormValues): string | undefined {
  return isAdviceToUseGpuModel(model) && !isUseGPU ? adviceToSwitchGPU : undefined
}

/**
 * First finds the language the user really chose, then fits it to the new model, and last updates
 * the engine block. `before` is needed because `values` already holds the new model.
 */
export function modelEffect(
  values: ParamsFormValues,
  form: Form,
  defaultAdvances: AsrFileAdvances,
  before: Pick<ParamsFormValues, 'model'>,
): FieldEffectResult {
  // The engine is still that of the model before.
  const { model, asr, engine: previousEngine } = values
  const engine = engineOfModel(model)
  // The only language of a model goes with it, or a look at an English one would have all speech taken for English.
  // So does the "Auto" in which a model hears a language that it lacks.
  const isStandIn = isMlEngineAsrModel(before.model) && values.language === WhisperLanguage.Auto
  const hadChoice = isLanguageSelectableForModel(before.model) && !shouldDisabledLanguage(before.model) && !isStandIn
  const chosen = hadChoice ? values.language : (asr?.language ?? useConfigStore.getState().whisperLanguage)
  // With `it` chosen, qwen3-asr gets `auto`, while `chosen` is still `it`.
  const wanted = modelAcceptsLanguage(model, chosen) ? chosen : WhisperLanguage.Auto
  const language = languageForModel(model, wanted)
  form.setValues({ language })
  if (!isAsrModel(model) && !isEnabledTryOutputSimplified(model, language))
    form.setValues({ tryOutputSimplified: false })

  if (asr) {
    const sherpaOnnxModel = isSherpaOnnxModel(model) ? model : undefined
    // Advances are replaced by the defaults only on entering a non-whisper engine from a different
    // one that isn't `sherpa-onnx`.
    const keepsAdvances = engine === 'whisper' || previousEngine === engine || previousEngine === 'sherpa-onnx'
    const advances = keepsAdvances ? asr.advances : defaultAdvances
    // Stores `chosen`, not the fitted `language`; the next model change reads it back from here.
    form.setValues({ engine, asr: { ...asr, language: chosen, sherpaOnnxModel, advances } })
  }
  return onlyWarning(gpuAdviceFor(values))
}

/**
 * For ML engine models the pick is copied into `asr`, so both places agree. Other speech models
 * need no correction here, and whisper models lose simplified output if the new language doesn't
 * allow it.
 */
export function languageEffect({ model, language: picked, asr }: ParamsFormValues, form: Form): void {
  if (isMlEngineAsrModel(model)) {
    const language = languageForModel(model, picked)
    form.setValues({ language, ...(asr && { asr: { ...asr, language } }) })
  } else if (!isAsrModel(model) && !isEnabledTryOutputSimplified(model, picked)) {
    form.setValues({ tryOutputSimplified: false })
  }
}

/**
 * Missing system info and an empty vendor list both count as having no such card.
 */
function hasDiscreteGpu(): boolean {
  return useDeviceStore.getState().systemInfo?.gpu.vendor.some((vendor) => /nvidia|amd/i.test(vendor ?? '')) ?? false
}

/**
 * Flash attention can't outlast the GPU switch. With the GPU on, the one possible warning is that
 * Windows found no NVIDIA or AMD card; with it off, a large model may bring the advice to switch
 * it on.
 */
export function gpuEffect(values: ParamsFormValues, form: Form, platform = runtimePlatformFlags): FieldEffectResult {
  if (!values.isUseGPU) form.setValues({ flashAttn: false })
  const lacksGpu = values.isUseGPU && platform.isWindowsPlatform && !hasDiscreteGpu()
  return onlyWarning(lacksGpu ? adviceNoGPU : gpuAdviceFor(values))
}
