/*
 * Turns transcription parameters into the argument list of the command-line whisper runner, and
 * reads such lists back. Stored params are first normalized and stripped of their realtime part;
 * buildArgs then narrows them to the sound not yet heard, resolves the model path and the number
 * of decoders, and passes everything to buildWhisperFileCliArgs. The fault finders answer with a
 * text instead of throwing, so each caller decides how to fail.
 */
import { access, constants, stat } from 'node:fs/promises'
import { cpus, totalmem } from 'node:os'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { runtimeDebugState } from '@main/core/runtime-debug-state'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { resolveWhisperVadState } from '@shared/constants/transcribe/whisper-params'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'
import { isWhisperTranscribeParamsV2, type TranscribeParams, type WhisperOptions } from '@shared/types/whisper'
import type { HalfHeard } from '../half-heard'

/** `road` names the caller in the error. */
export function toWhisperOptions(params: TranscribeParams, road: 'async' | 'sync' | 'sync meta'): WhisperOptions {
  const stored = normalizeFileEngineParamsForStorage(params)
  if (!isWhisperTranscribeParamsV2(stored))
    throw new Error(`Unexpected transcribe params engine for whisper ${road} run`)
  const { realtime, ...options } = stored
  return options
}

export function whisperModelPath(model: unknown): string {
  if (!isWhisperModel(model)) throw new Error(`Unknown whisper model: ${model}`)
  return join(configStore.getModelSaveLocation(), WhisperModelData[model].fileName)
}

/** Why the file cannot be a model, or nothing. */
export async function findModelFault(path: string, minimumBytes = 0): Promise<string | undefined> {
  try {
    await access(path, constants.R_OK)
    const { size } = await stat(path)
    if (size < minimumBytes) return `Model file is too small (${size} bytes), expected at least ${minimumBytes} bytes`
  } catch (error) {
    return tryGetErrorMessage(error)
  }
}

/** A list without "--model" is left to the runner to judge. */
export async function findModelFaultInArgs(args: readonly string[]): Promise<string | undefined> {
  // Three outcomes: no flag gives undefined, a flag at the very end gives its own message, and a
  // path is checked for being readable, with no minimum size.
  if (!args.includes('--model')) return undefined
  const path = valueAfter(args, '--model')
  return path === undefined ? 'Model path argument is missing after --model' : findModelFault(path)
}

export function buildArgs(order: WhisperOptions, audioPath: string, outputFile?: string, heard?: HalfHeard): string[] {
  // A `from` of 0 leaves the order as it was, so its own offset range still applies.
  const asked = heard?.from ? withoutHeard(order, heard) : order
  const params = runtimeDebugState.isVadPerSegment() ? { ...asked, vadPerSegment: true } : asked
  const args = buildWhisperFileCliArgs({
    modelPath: whisperModelPath(params.model),
    audioPath,
    params,
    vadModelPath: CONFIG.whisperCpp.vadModelPath,
    outputFile,
    resolvedParallelDecoding: resolveParallelDecodingProcessors(params),
  })
  return heard?.language ? [...args, '--language-before', heard.language] : args
}

/** Asks for the rest of the sound. */
function withoutHeard(order: WhisperOptions, heard: HalfHeard): WhisperOptions {
  const [start, length] = order.isOffset ? order.offsetRange : [0, 0]
  // `heard.from` counts hundredths of a second, the range counts seconds. With a range of [10, 60]
  // and `from` at 2500 the result is [25, 45], since 10 + 60 - 25 = 45. A length of 0, as in an
  // order without a range, stays 0 instead of turning negative.
  const from = heard.from / 100
  return {
    ...order,
    isOffset: true,
    offsetRange: [from, length && Number((start + length - from).toFixed(3))],
  }
}

/**
 * An empty CPU list counts as two cores. Memory is rounded down, so 15.9 GiB counts as 15 and
 * misses the 16 GiB step.
 */
const thisMachine = () => ({ cores: cpus().length || 2, memoryGiB: Math.floor(totalmem() / 2 ** 30) })

/** Several decoders only pay on a GPU, and by themselves are only chosen where the audio is cut at pauses anyway. */
export function resolveParallelDecodingProcessors(params: WhisperOptions, machine = thisMachine()): number | undefined {
  const { isUseGPU, parallelDecoding, vadPerSegment } = params
  if (!isUseGPU) return undefined
  if (parallelDecoding !== 'auto') {
    // A chosen number is taken whatever the machine; text that is no number leaves the option out.
    const chosen = Number.parseInt(parallelDecoding, 10)
    return Number.isNaN(chosen) ? undefined : chosen
  }
  if (vadPerSegment || !resolveWhisperVadState(params).useVad) return undefined
  if (machine.cores >= 8 && machine.memoryGiB >= 16) return 3
  return machine.cores >= 4 && machine.memoryGiB >= 8 ? 2 : 1
}

export function valueAfter(args: readonly string[], flag: string): string | undefined {
  // Without the `includes` check an absent flag would give index -1, and so the first argument as
  // its value.
  return args.includes(flag) ? args[args.indexOf(flag) + 1] : undefined
}

export function estimateEffectiveProcessorsFromArgs(args: readonly string[]): number {
  // An absent, unreadable or zero count gives 1, and a negative one is raised to 1.
  return Math.max(1, Number.parseInt(valueAfter(args, '--processors') ?? '', 10) || 1)
}
