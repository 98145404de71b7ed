import { QmSwitch } from '@renderer/components/choice/switch'
import { ControlFrame } from '@renderer/components/frame/control-frame'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { findComboboxItemByValue } from '@renderer/components/picker/combobox-data'
import { QmAutoComplete } from '@renderer/components/picker/qm-auto-complete'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { CONFIG } from '@renderer/config/config'
import { isLanguageSelectableForModel, languageForModel, shouldDisabledLanguage } from '@renderer/config/model-rules'
import { useComputeHint, useDefaultModelOptionHints } from '@renderer/features/downloads/recommendation/use-hints'
import { VocalSeparationControl } from '@renderer/features/transcribe/audio/model-switches'
import { modelAcceptsLanguage, useWhisperLangOptions } from '@renderer/features/transcribe/options/language-options'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import { resolveDefaultTranscribeSelection } from '@renderer/features/transcribe/values/default-values'
import { useConfigActionsSelector, useConfigDataSelector, useConfigStore } from '@renderer/store/config.store'
import { useWhisperActionsSelector, useWhisperDataSelector } from '@renderer/store/whisper.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { WhisperLanguage } from '@shared/types/enums'
import { Box, Ear, Layers } from 'lucide-react'
import { useEffect, useMemo } from 'react'
import { DefaultScene } from './default-scene'
import { GpuEngineRow } from './gpu-engine-row'

const texts = I18nKey.settings.transcription
const LIMIT_OPTIONS = Array.from({ length: 10 }, (_, index) => ({ value: `${index + 1}`, label: `${index + 1}` }))

function ModelAndLanguage() {
  const { defaultTranscribeModel: model, whisperLanguage } = useConfigDataSelector()
  const { setDefaultTranscribeModel, setWhisperLanguage } = useConfigActionsSelector()
  const { availableModelOptions, availableModelCount } = useModelOptions(true)
  const { langOptions } = useWhisperLangOptions()
  // A language that the model does not know would be replaced by another without a word.
  const languages = useMemo(
    () => langOptions.map((option) => ({ ...option, disabled: !modelAcceptsLanguage(model, option.value) })),
    [langOptions, model],
  )
  // One that has been deleted, or never was downloaded, gives way to the one that new transcriptions take.
  const isMissing = availableModelCount > 0 && !findComboboxItemByValue(availableModelOptions, model)
  useEffect(() => {
    if (isMissing) setDefaultTranscribeModel(resolveDefaultTranscribeSelection(useConfigStore.getState()).model)
  }, [isMissing, setDefaultTranscribeModel])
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
  const { defaultTranscribeModel, isVocalSeparationModelDownloaded, defaultBatchConcurrentLimit } =
    useConfigDataSelector()
  const { setDefaultBatchConcurrentLimit } = useConfigActionsSelector()
  const { defaultParams } = useWhisperDataSelector()
  const { setDefaultParams, setDefaultUseGPU } = useWhisperActionsSelector()

  const changeLimit = (limit: string) =>
    setDefaultBatchConcurrentLimit(Number(limit)).catch(() => sendError(I18nKey.error.pleaseTryAgain))

  return (
    <div className="flex flex-col gap-6">
      <SettingSection title={texts.transcriptionEngine} description={texts.transcriptionEngineDesc}>
        {CONFIG.isWindows && <GpuEngineRow />}
        <ModelAndLanguage />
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
          {() => <DefaultScene model={defaultTranscribeModel} />}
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
