/*
 * Turns a list of model entries into cards. Each row joins the entry itself, the state of its
 * transfer and the config's list of downloaded models, then passes them to ModelCard with
 * callbacks bound to that entry. Whether the entry has a downloadable address decides between a
 * download action and a note about importing.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { formatModelLibraryRecommendation } from '@renderer/features/downloads/recommendation/texts'
import { useModelHint } from '@renderer/features/downloads/recommendation/use-hints'
import { downloadedSpeechModels } from '@renderer/store/config/config-data'
import { useConfigStore } from '@renderer/store/config.store'
import { useTransferDetails } from '@renderer/utils/download-progress'
import { I18nKey } from '@shared/i18n/keys'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isDownloadable } from '@shared/models/publishers'
import { isMacArm64, runtimePlatformFlags } from '@shared/runtime-platform'
import { ModelBadges } from './model-badges'
import { ModelCard } from './model-card'
import type { ModelEntry } from './model-entries'
import { useSettingModel } from './use-setting-model'

/**
 * False on other platforms whatever isMacArm64 says, so Qwen3Asr is marked unsupported on Macs
 * without arm64 and nowhere else.
 */
const isIntelMac = runtimePlatformFlags.isMacPlatform && !isMacArm64

/**
 * A component per row, because the hooks for status, progress and hint have to run once per entry
 * and may not be called inside the map callback.
 */
function SettingModelItem({ entry }: { entry: ModelEntry }) {
  const { model, desc, fileName } = entry
  const t = useI18n()
  const { getDownloadStatus, onDownload, onCancel, onDelete } = useSettingModel()
  // The status also carries the progress data from which the details text is made. When that text
  // is empty the card shows a dash.
  const status = getDownloadStatus(entry)
  const details = useTransferDetails(status.progressData)
  const isDownloaded = useConfigStore((config) => downloadedSpeechModels(config).includes(model))
  // Without a source the card gets no onDownload at all. The note that names the file to import
  // then shows until the model counts as downloaded.
  const hasSource = isDownloadable(entry.url)
  const hint = useModelHint(model)
  return (
    <ModelCard
      {...{ model, status, isDownloaded }}
      title={t(entry.title)}
      details={details || '-'}
      onDownload={hasSource ? () => onDownload(entry) : undefined}
      onCancel={() => onCancel(entry)}
      onDelete={() => onDelete(entry)}
      isUnsupported={isIntelMac && model === MlEngineAsrModel.Qwen3Asr}
      labels={
        <>
          <span className="text-muted-foreground text-xs tabular-nums">{entry.size}</span>
          <ModelBadges entry={entry} hint={hint} />
        </>
      }
    >
      {desc && <p className="line-clamp-2">{t(desc)}</p>}
      {hint?.tone === 'recommended' && <p className="text-success">{formatModelLibraryRecommendation({ hint, t })}</p>}
      {!hasSource && !isDownloaded && <p>{t(I18nKey.download.import.onlyByImport, { fileName })}</p>}
    </ModelCard>
  )
}

/**
 * The model is the React key, so one list must not hold the same model twice.
 */
export function SettingModelItems({ models }: { models: ModelEntry[] }) {
  return (
    <ul className="space-y-2">
      {models.map((entry) => (
        <SettingModelItem key={entry.model} entry={entry} />
      ))}
    </ul>
  )
}
