import { i18nT as t } from '@renderer/components/text/use-i18n'
import { cancelDownloads } from '@renderer/features/downloads/requests/cancel-downloads'
import { latestStreamingRow, latestWhisperRow } from '@renderer/features/downloads/requests/latest-rows'
import { downloadSherpaModel } from '@renderer/features/downloads/requests/use-download-archive-models'
import { downloadWhisperModel } from '@renderer/features/downloads/requests/use-download-whisper-model'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigStore } from '@renderer/store/config.store'
import { isDownloadRunning, isDownloadWaiting } from '@renderer/store/download.store'
import { PERFORMANCE_BENCHMARK_MODELS } from '@shared/benchmark/runs'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { SherpaOnnxModelData } from '@shared/models/streaming-models'
import { WhisperModelData } from '@shared/models/whisper-models'
import type { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import { type ModelArrival, waitForModelReady } from './wait-for-model'

const { whisper, mlEngine } = PERFORMANCE_BENCHMARK_MODELS
const { copy } = I18nKey.performanceBenchmark

export const BENCHMARK_MODEL_ROWS = { whisper: WhisperModelData[whisper], mlEngine: SherpaOnnxModelData[mlEngine] }

/** What a run has asked for, by model. The user's own downloads are left alone, whatever becomes of the run. */
const queued = new Map<string, Promise<void>>()

export async function cancelQueuedModels(): Promise<void> {
  const requests = [...queued]
  queued.clear()
  // A request that is still on its way would begin its download after the cancel.
  await Promise.allSettled(requests.map(([, request]) => request))
  const open = requests.map(([tag]) => tag).filter((tag) => isDownloadRunning(tag) || isDownloadWaiting(tag))
  if (open.length > 0) await cancelDownloads(open)
}

export async function findMissingModels(): Promise<{ needsWhisper: boolean; needsMlEngine: boolean }> {
  const { models, sherpaOnnxModels } = await useConfigStore.getState().actions.reloadDownloadedModels()
  const has = (list: (WhisperModel | SherpaOnnxModel)[], model: string) => list.some((other) => other === model)
  return { needsWhisper: !has(models, whisper), needsMlEngine: !has(sherpaOnnxModels, mlEngine) }
}

/** Why the model could not be had, mostly a translation key; nothing when it is there, or when the run was stopped. */
async function fetchModel(
  tag: string,
  request: () => Promise<void>,
  isPresent: () => Promise<boolean>,
  timeoutKey: string,
  signal: AbortSignal,
): Promise<string | undefined> {
  if (!isDownloadRunning(tag) && !isDownloadWaiting(tag)) {
    const asked = request()
    queued.set(tag, asked)
    const fault = await asked.then(() => undefined, tryGetErrorMessage)
    if (fault) return fault
  }
  const arrival: ModelArrival = await waitForModelReady(tag, isPresent, signal)
  if (arrival.outcome === 'failed') return arrival.reason
  return arrival.outcome === 'timeout' ? timeoutKey : undefined
}

export const fetchWhisperModel = (signal: AbortSignal): Promise<string | undefined> =>
  fetchModel(
    whisper,
    async () => {
      const manifest = await ipcAction.file.getCachedWhisperModelManifest()
      await downloadWhisperModel(latestWhisperRow(whisper, manifest.models))
    },
    async () => !(await findMissingModels()).needsWhisper,
    copy.tinyDownloadTimeout,
    signal,
  )

export async function fetchMlEngineModel(signal: AbortSignal): Promise<string | undefined> {
  const fault = await fetchModel(
    mlEngine,
    async () => {
      const manifest = await ipcAction.file.getCachedRealtimeModelManifest()
      await downloadSherpaModel(latestStreamingRow(mlEngine, manifest.models))
    },
    async () => !(await findMissingModels()).needsMlEngine,
    copy.realtimeDownloadTimeout,
    signal,
  )
  // The run goes on without it, and a download that comes back to life would spoil the figures.
  if (fault && queued.has(mlEngine)) await cancelDownloads([mlEngine])
  return fault
}

/** A report keeps the reason itself, so that it can be read in any language. Technical details follow its first paragraph. */
export function readSkipReason(reason: string, translate: typeof t = t): string {
  const text = translate(reason, { modelName: translate(BENCHMARK_MODEL_ROWS.mlEngine.title) })
  return text.split('\n')[0] ?? ''
}
