/*
 * Turns the model catalogues and the config store's lists of downloaded models into grouped picker
 * options. The hook first builds the full catalogue, where missing models are disabled, and then
 * passes it through the filter to get the part that can be used now. Hints and the count are
 * derived from that filtered part, so they agree with what the picker offers. Everything is
 * recomputed when a download list, the flag or the translation function changes.
 */
import {
  type ComboboxData,
  type ComboboxGroup,
  filterComboboxData,
  flattenComboboxData,
  isGroupOption,
} from '@renderer/components/picker/combobox-data'
import { useI18n } from '@renderer/components/text/use-i18n'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { noModelText } from '@renderer/services/use-check-model'
import { useConfigStore } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import { AllMlEngineAsrModels } from '@shared/models/ml-engine-models'
import { AllSherpaOnnxModel, sherpaOnnxSupportsOffline } from '@shared/models/streaming-models'
import { WhisperCommunityModel, WhisperOfficialModel } from '@shared/models/whisper-models'
import { useMemo } from 'react'

/** Keeps the models that are downloaded and can transcribe a file. */
export function filterDownloadedTranscribeModelOptions(
  options: ComboboxData,
  whisperModels: readonly string[],
  sherpaOnnxModels: readonly string[],
  mlEngineModels: readonly string[],
  { keepEmptyGroups = false } = {},
): ComboboxData {
  // Sherpa models are checked for offline support because a file is not a live stream; the other
  // two lists are taken as they are.
  const usable = [...whisperModels, ...sherpaOnnxModels.filter(sherpaOnnxSupportsOffline), ...mlEngineModels]
  return filterComboboxData(options, ({ value }) => usable.includes(value), keepEmptyGroups)
}

/** The models in their groups. With `includeSherpaModel` those that do not run on whisper come first. */
export function useModelOptions(includeSherpaModel = false) {
  const t = useI18n()
  const whisper = useConfigStore((store) => store.downloadedModels)
  const sherpaOnnx = useConfigStore((store) => store.downloadedSherpaOnnxModels)
  const mlEngine = useConfigStore((store) => store.downloadedMlEngineAsrModels)

  return useMemo(() => {
    // This list is wider than the one in the filter: a downloaded sherpa model without offline
    // support is enabled in modelOptions but absent from availableModelOptions.
    const downloaded: string[] = [...whisper, ...sherpaOnnx, ...mlEngine]
    const group = (label: string, models: readonly string[]): ComboboxGroup => ({
      group: t(label),
      items: models.map((value) => ({
        value,
        label: resolveTranscribeModelLabel(value, t) ?? value,
        disabled: !downloaded.includes(value),
      })),
    })
    const { realtime, official, community } = I18nKey.settings.transcription.tabHeaders
    // Array order is display order. The realtime group is left out altogether without the flag, so
    // it cannot appear as an empty group either.
    const modelOptions = [
      ...(includeSherpaModel ? [group(realtime, [...AllSherpaOnnxModel, ...AllMlEngineAsrModels])] : []),
      group(official, WhisperOfficialModel),
      group(community, WhisperCommunityModel),
    ]
    // Empty groups must survive here, since the hint groups below are found by looking for groups
    // without items. With only qwen3-asr downloaded, Official and Community stay and are both
    // reported.
    const available = filterDownloadedTranscribeModelOptions(modelOptions, whisper, sherpaOnnx, mlEngine, {
      keepEmptyGroups: true,
    })
    return {
      modelOptions,
      availableModelOptions: available,
      availableModelHintGroups: available.filter(isGroupOption).flatMap((one) => (one.items.length ? [] : [one.group])),
      emptyModelGroupHintLabel: t(noModelText()),
      availableModelCount: flattenComboboxData(available).length,
    }
  }, [whisper, sherpaOnnx, mlEngine, includeSherpaModel, t])
}
