/*
 * Supplies the tabs of the model library and the entries under the chosen one. Two manifests are
 * requested from the main process on mount and start out empty, so the list first renders without
 * them and is rebuilt as each arrives. The chosen tab is local state and is back at Official after
 * a remount.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { ModelTab } from '@renderer/config/model-rules'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import type { ModelManifest, ModelManifestEntry } from '@shared/models/manifest'
import { useEffect, useMemo, useState } from 'react'
import { modelEntriesOf } from './model-entries'

const texts = I18nKey.settings.transcription.tabHeaders

/**
 * Needs a row for each value of ModelTab: the hook below looks up every one of them to build the
 * tabs, and a missing row would throw when its label is read.
 */
const TabOptions = {
  [ModelTab.Official]: { label: texts.official, description: texts.officialDesc },
  [ModelTab.Community]: { label: texts.community, description: texts.communityDesc },
  [ModelTab.Realtime]: { label: texts.realtime, description: texts.realtimeDesc },
  [ModelTab.Other]: { label: texts.other, description: texts.otherDesc },
}

/** Reads what the main process holds, once, and never from the network. One that cannot be read counts as empty. */
function useCachedManifest(request: 'getCachedWhisperModelManifest' | 'getCachedRealtimeModelManifest') {
  const [entries, setEntries] = useState<ModelManifestEntry[]>([])
  // Both callers pass a fixed request name, so the effect does not run again after the mount.
  useEffect(() => {
    ipcAction.file[request]().then(
      ({ models }: ModelManifest) => setEntries(models),
      () => {},
    )
  }, [request])
  return entries
}

const useWhisperModelManifest = () => useCachedManifest('getCachedWhisperModelManifest')
const useRealtimeModelManifest = () => useCachedManifest('getCachedRealtimeModelManifest')

export function useSettingModelOptions() {
  const t = useI18n()
  const [modelTab, onModelTabChange] = useState(ModelTab.Official)
  const whisper = useWhisperModelManifest()
  const realtime = useRealtimeModelManifest()
  // The tabs follow the order of Object.values(ModelTab). The memo keeps the same array between
  // renders until the tab or one of the manifests changes.
  return {
    tabOptions: Object.values(ModelTab).map((value) => ({ value, label: t(TabOptions[value].label) })),
    modelTab,
    modelTabDescription: t(TabOptions[modelTab].description),
    tabModelList: useMemo(() => modelEntriesOf(modelTab, { whisper, realtime }), [modelTab, whisper, realtime]),
    onModelTabChange,
  }
}
