/*
 * Turns a benchmark's recommendation into changes of the user's settings. A profile is first
 * reworded as a patch, the patch becomes a list of operations, and the ones that are not blocked
 * are then carried out in list order. Checks for downloaded models and for the CUDA libraries
 * happen while the list is built, so they are finished before the first setting changes. The
 * outcome is counted, and the report is put back into the benchmark store with a note of what was
 * applied.
 */
import { ipcAction } from '@renderer/ipc/action'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { useConfigStore } from '@renderer/store/config.store'
import { whisperStore } from '@renderer/store/whisper.store'
import type { BenchmarkReport, RecommendationProfile, RecommendedEngine } from '@shared/benchmark/report'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { WhisperGPUEngine, type WhisperModel } from '@shared/types/enums'

/** The recommendation in the words of the settings. Only the first two sections are ever applied. */
export interface RecommendationPatch {
  /**
   * An undefined field here means there is nothing to recommend, and the list of operations then
   * has no entry for it.
   */
  config: { defaultTranscribeModel?: string; whisperGPUEngine?: WhisperGPUEngine }
  whisperDefaults: { model: WhisperModel; isUseGPU: boolean }
  realtime: {
    preferredEngine: RecommendedEngine
    model?: string
    whisperPreset: string
    whisperUseGPU: boolean
    sherpaModel: string
  }
  globalRealtime: { model?: string; isAsrModel: boolean }
}

export interface RecommendationOperation {
  key: 'config.defaultTranscribeModel' | 'config.whisperGPUEngine' | 'whisper.defaultModel' | 'whisper.defaultUseGPU'
  value: string | boolean
  /**
   * The builder gives "will_apply" or "blocked"; after applying, those have become "applied" or
   * "skipped".
   */
  status: 'will_apply' | 'blocked' | 'applied' | 'skipped'
  reason?: 'model_not_downloaded' | 'cuda_runtime_missing' | 'apply_failed'
}

export interface RecommendationApplyResult {
  operations: RecommendationOperation[]
  appliedCount: number
  skippedCount: number
  /**
   * "partial" as soon as one operation is skipped, whether it was blocked beforehand or failed on
   * the way.
   */
  status: 'full' | 'partial'
}

/**
 * Picks the file model by falling back in steps: the Whisper model unless sherpa-onnx is
 * preferred, then the sherpa model for files, then the one for global realtime. That last one
 * counts only if global realtime prefers sherpa-onnx too, because otherwise its model is a Whisper
 * model. If nothing fits, the result is undefined.
 */
export function resolveRecommendedFileModel({ recommendedConfig }: RecommendationProfile): string | undefined {
  const { fileTranscribe, globalRealtime } = recommendedConfig
  if (fileTranscribe.preferredEngine !== 'sherpa-onnx') return fileTranscribe.whisperPreferredModel
  if (fileTranscribe.sherpaPreferredModel) return fileTranscribe.sherpaPreferredModel
  return globalRealtime.preferredEngine === 'sherpa-onnx' ? globalRealtime.preferredModel : undefined
}

/**
 * The provider is looked up among the values of the enum instead of being cast. A provider that
 * equals none of them gives undefined, so the GPU engine setting is left as it is.
 */
export function buildApplyRecommendationPatch(profile: RecommendationProfile): RecommendationPatch {
  const { fileTranscribe, homeRealtime, globalRealtime, gpuEngine } = profile.recommendedConfig
  const isStreaming = (section: { preferredEngine: RecommendedEngine }) => section.preferredEngine === 'sherpa-onnx'
  return {
    config: {
      defaultTranscribeModel: resolveRecommendedFileModel(profile),
      whisperGPUEngine: Object.values(WhisperGPUEngine).find((engine) => engine === gpuEngine.preferredProvider),
    },
    whisperDefaults: { model: fileTranscribe.whisperPreferredModel, isUseGPU: fileTranscribe.whisperUseGpu },
    realtime: {
      preferredEngine: homeRealtime.preferredEngine,
      model: isStreaming(homeRealtime) ? homeRealtime.sherpaPreferredModel : undefined,
      whisperPreset: homeRealtime.whisperPreset,
      whisperUseGPU: homeRealtime.whisperUseGpu,
      sherpaModel: homeRealtime.sherpaPreferredModel,
    },
    globalRealtime: {
      model: isStreaming(globalRealtime) ? globalRealtime.preferredModel : undefined,
      isAsrModel: isStreaming(globalRealtime),
    },
  }
}

/**
 * Reads the store at the moment of the call, so a model downloaded since the last call counts. A
 * name that belongs to neither family of models gives false.
 */
export function isModelDownloaded(model: string): boolean {
  const { downloadedModels, downloadedSherpaOnnxModels } = useConfigStore.getState()
  if (isWhisperModel(model)) return downloadedModels.includes(model)
  return isSherpaOnnxModel(model) && downloadedSherpaOnnxModels.includes(model)
}

/**
 * The value is kept even when the operation is blocked, so a caller can still tell which model is
 * missing.
 */
export function resolveModelOperation(key: RecommendationOperation['key'], model: string): RecommendationOperation {
  return isModelDownloaded(model)
    ? { key, value: model, status: 'will_apply' }
    : { key, value: model, status: 'blocked', reason: 'model_not_downloaded' }
}

export async function resolveGpuEngineOperation(engine: WhisperGPUEngine): Promise<RecommendationOperation> {
  const operation = { key: 'config.whisperGPUEngine', value: engine } as const
  // The main process is asked about CUDA alone; for another engine the comparison is false and the
  // call is never made.
  const isBlocked =
    engine === WhisperGPUEngine.CUDA && (await ipcAction.whisperUtils.isNeedDownloadCudaLibs(WhisperGPUEngine.CUDA))
  return isBlocked
    ? { ...operation, status: 'blocked', reason: 'cuda_runtime_missing' }
    : { ...operation, status: 'will_apply' }
}

export async function buildPerformanceRecommendationOperations(
  profile: RecommendationProfile,
): Promise<RecommendationOperation[]> {
  const { config, whisperDefaults } = buildApplyRecommendationPatch(profile)
  const operations: RecommendationOperation[] = []
  if (config.defaultTranscribeModel) {
    operations.push(resolveModelOperation('config.defaultTranscribeModel', config.defaultTranscribeModel))
  }
  if (config.whisperGPUEngine) operations.push(await resolveGpuEngineOperation(config.whisperGPUEngine))
  // The guard keeps a name that is no Whisper model out of the Whisper defaults, where no
  // operation is then made for it.
  if (isWhisperModel(whisperDefaults.model)) {
    operations.push(resolveModelOperation('whisper.defaultModel', whisperDefaults.model))
  }
  // A plain switch needs no download, so this operation is never blocked and the list is never
  // empty.
  operations.push({ key: 'whisper.defaultUseGPU', value: whisperDefaults.isUseGPU, status: 'will_apply' })
  return operations
}

/**
 * Carries out one operation and reports failure by rejecting. Since the function is async, an
 * error thrown directly by a store action becomes a rejection too, which the caller relies on.
 */
async function applyOperation({ key, value }: RecommendationOperation): Promise<void> {
  const { actions: config } = useConfigStore.getState()
  const { actions: whisper } = whisperStore.getState()
  if (key === 'whisper.defaultUseGPU') return whisper.setDefaultUseGPU(value === true)
  if (key === 'config.defaultTranscribeModel') return config.setDefaultTranscribeModel(String(value))
  if (key === 'whisper.defaultModel') return whisper.setDefaultParams({ model: value as WhisperModel })
  // The value is typed as string or boolean, so it is narrowed here: anything but CUDA is sent as
  // Vulkan.
  const engine = value === WhisperGPUEngine.CUDA ? WhisperGPUEngine.CUDA : WhisperGPUEngine.Vulkan
  // The main process refuses an engine whose libraries are missing.
  if (!(await ipcAction.whisperUtils.setWhisperGPUEngine(engine))) throw new Error(`${engine} was refused`)
  // Comes after the main process has agreed, so that a refused engine never shows up as the chosen
  // one in the settings.
  config.setWhisperGPUEngine(engine)
}

/** One after another; one that fails is skipped, and nothing is taken back. */
export async function applyPerformanceRecommendation(
  profile: RecommendationProfile,
): Promise<RecommendationApplyResult> {
  const operations: RecommendationOperation[] = []
  for (const operation of await buildPerformanceRecommendationOperations(profile)) {
    if (operation.status !== 'will_apply') {
      // Spreading first keeps the reason the builder gave, such as a model that is not downloaded.
      operations.push({ ...operation, status: 'skipped' })
      continue
    }
    // Both endings are turned into a value, so a rejection cannot leave the loop and the
    // operations after it still run.
    const outcome = await applyOperation(operation).then(
      () => ({ status: 'applied' }) as const,
      () => ({ status: 'skipped', reason: 'apply_failed' }) as const,
    )
    // The outcome has to be spread last, since it replaces the status "will_apply".
    operations.push({ ...operation, ...outcome })
  }
  const appliedCount = operations.filter(({ status }) => status === 'applied').length
  // With four operations, one blocked and one failed, two are applied, two are skipped, and the
  // status is "partial".
  const skippedCount = operations.length - appliedCount
  return { operations, appliedCount, skippedCount, status: skippedCount > 0 ? 'partial' : 'full' }
}

export async function applyBenchmarkRecommendation(
  report: BenchmarkReport,
): Promise<RecommendationApplyResult | undefined> {
  // A report without a profile gives undefined and leaves the store untouched.
  if (!report.recommendationProfile) return undefined
  const result = await applyPerformanceRecommendation(report.recommendationProfile)
  // The note is written after a partial result as well; the status stored with it tells the two
  // apart.
  usePerformanceStore.getState().actions.setLatestReport({
    ...report,
    lastAppliedRecommendationVersion: report.recommendationProfile.version,
    lastAppliedAt: Date.now(),
    lastAppliedStatus: result.status,
  })
  return result
}
