/*
 * Draws the transcription tab of the settings: engine, model, language, GPU use, vocal separation,
 * default scene and the number of files at the same time. It keeps no state itself; values come
 * from the config and whisper stores, and the controls write back through their actions. The model
 * is resolved once at the top and handed to the pickers and the scene, so they agree even while
 * the stored default is not downloaded.
 */
import { QmSwitch } from '@renderer/components/choice/switch'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmAutoComplete } from '@renderer/components/picker/qm-auto-complete'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { CONFIG } from '@renderer/config/config'
import { isLanguageSelectableForModel, languageForModel, shouldDisabledLanguage } from '@renderer/config/model-rules'
import { useComputeHint, useDefaultModelOptionHints } from '@renderer/features/downloads/recommendation/use-hints'
import { VocalSeparationControl } from '@renderer/features/transcribe/audio/model-switches'
import { modelAcceptsLanguage, useWhisperLangOptions } from '@renderer/features/transcribe/options/language-options'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import { resolveDefaultTranscribeSelection } from '@renderer/features/transcribe/values/default-values'
import type { TranscribeModel } from '@renderer/store/config/config-data'
import { useConfigActionsSelector, useConfigDataSelector } from '@renderer/store/config.store'
import { useWhisperActionsSelector, useWhisperDataSelector } from '@renderer/store/whisper.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { WhisperLanguage } from '@shared/types/enums'
import { Box, Ear, Layers } from 'lucide-react'
import { useMemo } from 'react'
import { DefaultScene } from './default-scene'
import { GpuEngineRow } from './gpu-engine-row'

const texts = I18nKey.settings.transcription
/**
 * Indexes 0 to 9 become the values '1' to '10'. They are strings for the select, and changeLimit
 * turns them back into numbers.
 */
const LIMIT_OPTIONS = Array.from({ length: 10 }, (_, index) => ({ value: `${index + 1}`, label: `${index + 1}` }))

function ModelAndLanguage({ model }: { model: TranscribeModel }) {
  const { whisperLanguage } = useConfigDataSelector()
  const { setDefaultTranscribeModel, setWhisperLanguage } = useConfigActionsSelector()
  const { availableModelOptions } = useModelOptions(true)
  // Languages the model cannot take stay in the list but are disabled, so the user sees that they
  // exist for other models.
  const { langOptions } = useWhisperLangOptions()
  // A language that the model does not know would be replaced by another without a word.
  const languages = useMemo(
    () => langOptions.map((option) => ({ ...option, disabled: !modelAcceptsLanguage(model, option.value) })),
    [langOptions, model],
  )
  // The language shown is the one that fits the model, not always the stored one: BaseEnglish
  // shows English and locks the picker. The stored language is changed only by a choice, so it can
  // apply again under another model.
  return (
    <>
      <QmSelect
        label={texts.defaultUseModel}
        leftSection={<Box size={14} />}
        data={useDefaultModelOptionHints(availableModelOptions)}
        value={model}
        onChange={setDefaultTranscribeModel}
      />
      <QmAutoComplete
        label={texts.modelInputLanguage}
        leftSection={<Ear size={14} />}
        data={languages}
        value={languageForModel(model, whisperLanguage)}
        disabled={shouldDisabledLanguage(model) || !isLanguageSelectableForModel(model)}
        onChange={(language) => setWhisperLanguage(language as WhisperLanguage)}
      />
    </>
  )
}

export function SettingTranscription() {
  // Kept whole because resolving the model needs more than the default's name: with TinyEnglish
  // stored and only Base downloaded, the answer is Base.
  const config = useConfigDataSelector()
  const { isVocalSeparationModelDownloaded, defaultBatchConcurrentLimit } = config
  // While the chosen one is not there, new transcriptions take another.
  const { model } = resolveDefaultTranscribeSelection(config)
  const { setDefaultBatchConcurrentLimit } = useConfigActionsSelector()
  const { defaultParams } = useWhisperDataSelector()
  // The GPU choice is read from defaultParams but written by its own action. setDefaultParams
  // accepts a part of the parameters, so vocalSeparation can be sent alone.
  const { setDefaultParams, setDefaultUseGPU } = useWhisperActionsSelector()

  // The action can reject, and the stored limit is then unchanged. As the select is bound to the
  // store, it goes on showing the old number while the error appears.
  const changeLimit = (limit: string) =>
    setDefaultBatchConcurrentLimit(Number(limit)).catch(() => sendError(I18nKey.error.pleaseTryAgain))

  // The engine row is for Windows only, while the GPU switch appears everywhere with a tooltip for
  // the platform. useComputeHint is a hook called inside the markup; that works because it runs on
  // every render, so it must not move behind a condition or into a ControlFrame's child function.
  // An unset vocalSeparation counts as off.
  return (
    <div className="flex flex-col gap-6">
      <SettingSection title={texts.transcriptionEngine} description={texts.transcriptionEngineDesc}>
        {CONFIG.isWindows && <GpuEngineRow />}
        <ModelAndLanguage model={model} />
        <QmSwitch
          label={I18nKey.params.useGPU}
          tooltip={CONFIG.isWindows ? I18nKey.params.useGPUTipForWindows : I18nKey.params.useGPUTip}
          value={defaultParams.isUseGPU}
          trailing={useComputeHint(defaultParams.isUseGPU)}
          onChange={setDefaultUseGPU}
        />
        <ControlFrame
          label={texts.vocalSeparation}
          tooltip={texts.vocalSeparationTip}
          tag={texts.realtimeWarmup.experimental}
          className="flex-wrap"
          controlClassName="min-w-fit"
        >
          {() => (
            <VocalSeparationControl
              value={defaultParams.vocalSeparation ?? false}
              isModelDownloaded={isVocalSeparationModelDownloaded}
              onChange={(vocalSeparation) => setDefaultParams({ vocalSeparation })}
            />
          )}
        </ControlFrame>
        <ControlFrame label={texts.fileSherpaSceneDefault} tooltip={texts.fileSherpaSceneDefaultTip}>
          {() => <DefaultScene model={model} />}
        </ControlFrame>
      </SettingSection>
      <SettingSection title={texts.batchTranscription}>
        <QmSelect
          label={texts.defaultConcurrentLimit}
          desc={texts.defaultConcurrentLimitTip}
          className="[&>.qm-form-control-flex]:max-w-28"
          leftSection={<Layers size={14} />}
          data={LIMIT_OPTIONS}
          value={String(defaultBatchConcurrentLimit)}
          onChange={changeLimit}
        />
      </SettingSection>
    </div>
  )
}
