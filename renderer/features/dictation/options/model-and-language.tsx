/*
 * Renders the pickers for the model and the language of a dictation, both fed by the dictation
 * config store, so that a model chosen in the first decides at once which languages the second
 * offers and whether it can be used. Mounting the model picker also corrects the stored model,
 * before and after the list of downloaded models is read again.
 */
import { QmAutoComplete } from '@renderer/components/picker/qm-auto-complete'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { isLanguageSelectableForModel, shouldDisabledLanguage } from '@renderer/config/model-rules'
import {
  filterLanguageOptionsForModel,
  useWhisperLangOptions,
} from '@renderer/features/transcribe/options/language-options'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import { useConfigStore } from '@renderer/store/config.store'
import {
  useDictationConfigActionsSelector,
  useDictationConfigStore,
} from '@renderer/store/dictation/dictation-config.store'
import { languageOfDictation } from '@renderer/store/dictation/dictation-config-data'
import type { WhisperLanguage } from '@shared/types/enums'
import { Box, Ear } from 'lucide-react'
import { useEffect } from 'react'
import { chooseDownloadedModel } from './choose-downloaded-model'

/** Every model is listed, and those that are downloaded can be chosen. */
export function DictationModel({ label }: { label: string }) {
  const model = useDictationConfigStore((store) => store.general.model)
  const { setModel } = useDictationConfigActionsSelector()
  const { modelOptions } = useModelOptions(true)
  useEffect(() => {
    // This pass goes by the list as the store has it now, so a deleted model need not stay chosen
    // during the reload; the second pass goes by the new list. Running it twice is harmless, as a
    // model that is in the list is left alone.
    chooseDownloadedModel()
    // Models may have been copied by hand, or deleted.
    useConfigStore
      .getState()
      .actions.reloadDownloadedModels()
      .then(chooseDownloadedModel, () => {})
  }, [])
  return (
    <QmSelect label={label} leftSection={<Box size={14} />} data={modelOptions} value={model} onChange={setModel} />
  )
}

export function DictationLanguage({ label }: { label: string }) {
  const general = useDictationConfigStore((store) => store.general)
  const { model } = general
  const { updateConfig } = useDictationConfigActionsSelector()
  const { langOptions } = useWhisperLangOptions()
  return (
    <QmAutoComplete
      label={label}
      leftSection={<Ear size={14} />}
      data={filterLanguageOptionsForModel(langOptions, model)}
      value={languageOfDictation(general)}
      disabled={shouldDisabledLanguage(model) || !isLanguageSelectableForModel(model)}
      onChange={(chosen) => updateConfig({ language: chosen as WhisperLanguage })}
    />
  )
}
