/*
 * Runs the engine on an audio file, either to recognise speech (`asr`) or to detect voice alone
 * (`vad`). Both ways check that a start is allowed, turn the options into arguments, wait for the
 * process and then read the JSON file at `outputPath`. During recognition, segments and notices
 * also reach the caller through callbacks, so a segment can arrive live and again in the final
 * output.
 */
import { existsSync } from 'node:fs'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { ML_ENGINE_ASR_MODEL_CONFIGS, type MlEngineAsrModelArch } from '@shared/models/ml-engine-models'
import type { VadMode } from '@shared/types/whisper'
import { toArguments } from '../engine-process'
import { MlEngineProcessBridge, type RunControl } from '../process-bridge'
import { getBinPath, getModelDir } from '../runtime'

/**
 * A member left undefined does not appear on the command line, which leaves that choice to the
 * engine. A 0 does appear, so it is not a way to say "default".
 */
export interface MlEngineVadOptions {
  vadModelPath?: string
  vadMode?: VadMode
  vadThreshold?: number
  /** These three are in seconds. */
  vadMinSilence?: number
  vadMinSpeech?: number
  vadMaxSpeech?: number
  energyThreshold?: number
  energyMinSilenceMs?: number
  vadMinSegmentMs?: number
  vadMaxSegmentMs?: number
  vadSplitSearchWindowMs?: number
  /** Counts in recognition only. */
  vadPaddingMs?: number
  sileroStartBacktrackMs?: number
}

export interface VadRunOptions extends MlEngineVadOptions, RunControl {
  inputPath: string
  outputPath: string
}

export interface AsrSegment {
  start_ms: number
  end_ms: number
  text: string
  lang?: string
}

/**
 * Something the engine reports while it works, apart from progress and text. The transcription
 * task acts on one `code` and ignores the others.
 */
export interface AsrNotice {
  code: string
  state?: string
  line?: number | string
}

export interface AsrRunOptions extends VadRunOptions {
  modelArch: MlEngineAsrModelArch
  modelDir?: string
  backend?: string
  language?: string
  provider?: string
  numThreads?: number
  maxSegmentSeconds?: number
  /** What was said before it is left out. */
  offsetMs?: number
  /** The result of an earlier `runVad`. */
  vadFilePath?: string
  onNotice?: (notice: AsrNotice) => void
  onSegment?: (segment: AsrSegment & { index: number }) => void
}

export interface MlEngineAsrOutput {
  segments: AsrSegment[]
  text?: string
  audio?: { duration_ms: number }
}

/**
 * Shared by `run` and `runVad`, so a new detection option added here reaches both commands.
 * Padding is not among them because only `asr` gets it, and the Silero backtrack is added by each
 * of the two methods.
 */
const detectionOptions = (options: MlEngineVadOptions) => ({
  'vad-model': options.vadModelPath,
  'vad-mode': options.vadMode,
  'vad-threshold': options.vadThreshold,
  'vad-min-silence': options.vadMinSilence,
  'vad-min-speech': options.vadMinSpeech,
  'vad-max-speech': options.vadMaxSpeech,
  'energy-threshold': options.energyThreshold,
  'energy-min-silence-ms': options.energyMinSilenceMs,
  'vad-min-segment-ms': options.vadMinSegmentMs,
  'vad-max-segment-ms': options.vadMaxSegmentMs,
  'vad-split-search-window-ms': options.vadSplitSearchWindowMs,
})

/** Recognition and voice detection of a file. The result files are the caller's: they are read and never deleted. */
export class AsrBridge extends MlEngineProcessBridge {
  /**
   * Looks for the model's folder only, not for the files inside it.
   */
  isModelAvailable(model: string): boolean {
    return this.isBinAvailable() && existsSync(getModelDir(model))
  }

  /**
   * On macOS the Sherpa library is not demanded, which fits `run`: it insists on the library only
   * for the `sherpa` backend.
   */
  isAvailable(model: string): boolean {
    return this.isModelAvailable(model) && (CONFIG.isMac || this.isSherpaLibAvailable())
  }

  /** Also the models that this platform does not offer. */
  getAllModelDownloadInfos() {
    // The sources are cloned, so a caller that changes its answer does not change the shared model
    // table. A model without sources gets an empty `url`.
    return Object.values(ML_ENGINE_ASR_MODEL_CONFIGS).map(
      ({ id, title, sources, downloadFileName, appDirName, size }) => ({
        id,
        title,
        url: sources[0]?.url ?? '',
        sources: structuredClone(sources),
        downloadFileName,
        appDirName,
        size,
      }),
    )
  }

  async run(options: AsrRunOptions): Promise<MlEngineAsrOutput> {
    const { modelArch, modelDir, inputPath, outputPath, signal, onProgress } = options
    // A run that may not start ends here, before an argument is built or a process is spawned.
    this.checkCanStart(signal)
    // With `||` an empty text also becomes `auto`; `??` would let it through, and toArguments
    // would then drop the switch.
    const backend = options.backend || 'auto'
    // Only the `sherpa` backend fails without the library; for the others its path is an offer. An
    // `offsetMs` of 0 is made undefined, because toArguments would write `--offset-t 0`; 1500
    // gives `--offset-t 1500`. The detection settings are passed along with `vad-file`, not
    // instead of it.
    const args = [
      'asr',
      ...toArguments({
        'model-arch': modelArch,
        backend,
        input: inputPath,
        output: outputPath,
        'model-dir': modelDir,
        'sherpa-lib-path': backend === 'sherpa' ? this.requireSherpaLibrary() : this.getSherpaLibPath(),
        language: options.language,
        provider: options.provider,
        'num-threads': options.numThreads,
        'max-segment-seconds': options.maxSegmentSeconds,
        ...detectionOptions(options),
        'offset-t': options.offsetMs || undefined,
        'vad-file': options.vadFilePath,
        'vad-padding-ms': options.vadPaddingMs,
        'silero-start-backtrack-ms': options.sileroStartBacktrackMs,
      }),
    ]
    OBS_LOGGER.info({
      event: 'asr-bridge.start',
      message: 'Spawning ml-engine for ASR',
      context: { binPath: getBinPath(), args, modelArch, modelDir, inputPath, outputPath },
    })
    await this.runOnce({
      args,
      failureText: 'ml-engine ASR error',
      signal,
      onProgress,
      onMessage: (message) => handleMessage(message, options),
      // The engine's info lines are logged one step lower, as debug, while its warnings and errors
      // keep their level.
      onLogLine: (level, line) =>
        OBS_LOGGER[level === 'info' ? 'debug' : level]({
          event: 'asr-bridge.ml-engine.stderr',
          context: { level },
          extra: { line },
        }),
    })

    // Must wait for runOnce, since the engine writes this file while it runs.
    const output = await this.readResult<MlEngineAsrOutput>(outputPath, 'ASR')
    OBS_LOGGER.info({
      event: 'asr-bridge.complete',
      message: 'ASR completed',
      context: {
        outputPath,
        segmentCount: output.segments.length,
        textLength: output.text?.length,
        durationMs: output.audio?.duration_ms,
      },
    })
    return output
  }

  /**
   * Unlike `run`, this needs the Sherpa library whatever the platform or backend. The segments
   * stay `unknown` because nothing here looks into them; they are only counted for the log.
   */
  async runVad(options: VadRunOptions): Promise<{ segments: unknown[] }> {
    const { inputPath, outputPath, signal, onProgress } = options
    this.checkCanStart(signal)
    const args = [
      'vad',
      ...toArguments({
        'sherpa-lib-path': this.requireSherpaLibrary(),
        input: inputPath,
        output: outputPath,
        ...detectionOptions(options),
        'silero-start-backtrack-ms': options.sileroStartBacktrackMs,
      }),
    ]
    OBS_LOGGER.info({
      event: 'asr-bridge.vad.start',
      message: 'Spawning ml-engine for standalone VAD',
      context: { binPath: getBinPath(), args, inputPath },
    })
    await this.runOnce({ args, failureText: 'ml-engine VAD error', exitName: 'ml-engine vad', signal, onProgress })

    const output = await this.readResult<{ segments: unknown[] }>(outputPath, 'VAD')
    const context = { outputPath, segmentCount: output.segments.length }
    OBS_LOGGER.info({ event: 'asr-bridge.vad.complete', message: 'VAD completed', context })
    return output
  }
}

/**
 * Receives what the engine reports during recognition. The `type` is taken off before a message is
 * handed on, so callbacks see the plain segment or notice. Types other than these two have no
 * effect here, and a notice is logged even when nobody listens for it.
 */
function handleMessage(
  { type, ...members }: { type: string },
  { modelArch, onNotice, onSegment }: AsrRunOptions,
): void {
  if (type === 'segment') onSegment?.(members as AsrSegment & { index: number })
  if (type !== 'notice') return
  const { code, state, line } = members as AsrNotice
  OBS_LOGGER.info({ event: 'asr-bridge.ml-engine.notice', context: { modelArch, code, state, line } })
  onNotice?.(members as AsrNotice)
}

export const asrBridge = new AsrBridge()
