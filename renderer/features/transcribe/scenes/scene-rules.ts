import {
  normalizeAsrFileAdvances,
  resolveAsrFileAdvancesByPreset,
  resolveAsrScenePresetStrict,
} from '@shared/constants/transcribe/asr-advances'
import { isNamedScenePreset, resolveFileAudioDenoiseLevel } from '@shared/constants/transcribe/scenes'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import {
  matchWhisperScenePresetByValues,
  resolveWhisperParamsByScenePreset,
} from '@shared/constants/transcribe/whisper-scenes'
import type {
  AsrFileAdvances,
  FileAudioDenoiseLevel,
  FileScenePreset,
  NamedScenePreset,
  WhisperOptions,
} from '@shared/types/whisper'
import { DEFAULT_ASR_FILE_PARAMS, type ParamsFormValues } from '../values/form-values'

/** No scene depends on the model, which in a form may belong to any engine. */
export const whisperOptionsOf = ({ model, ...options }: Partial<ParamsFormValues>): Partial<WhisperOptions> => options

const namedOrGeneral = (scene: FileScenePreset): NamedScenePreset => (scene === 'custom' ? 'general' : scene)

export function resolveWhisperCustomBasePresetFromForm(values: Partial<ParamsFormValues>): NamedScenePreset {
  return values.fileSceneBasePreset ?? namedOrGeneral(matchWhisperScenePresetByValues(whisperOptionsOf(values)))
}

/** What picking a scene changes in a file's form. The noise reduction stays as the user has it. */
export function whisperSceneChange(scene: FileScenePreset): Partial<ParamsFormValues> {
  const { fileAudioDenoise, ...change } = resolveWhisperParamsByScenePreset(scene)
  return { fileSceneBasePreset: undefined, ...change }
}

/** Tuned values that turn out to be a scene's become that scene again; others remember where they came from. */
export function withTunedWhisperScene(tuned: ParamsFormValues, shownScene: FileScenePreset): ParamsFormValues {
  const options = whisperOptionsOf(tuned)
  const scene = matchWhisperScenePresetByValues(options)
  const { energyThreshold, energyMinSilenceMs } = defaultWhisperParams
  const nearScene = matchWhisperScenePresetByValues({ ...options, energyThreshold, energyMinSilenceMs })
  return {
    ...tuned,
    fileScenePreset: scene,
    fileSceneCustom: scene === 'custom',
    fileSceneBasePreset:
      [scene, tuned.fileSceneBasePreset, shownScene, nearScene].find(isNamedScenePreset) ?? 'general',
  }
}

export function normalizeThreads(threads: unknown, maxThreads: number): number {
  const wanted = typeof threads === 'number' && Number.isFinite(threads) ? threads : DEFAULT_ASR_FILE_PARAMS.threads
  return Math.max(1, Math.min(Math.round(wanted), maxThreads))
}

/** All that the scene dialog of the ML engine edits, side by side. */
export interface AsrSceneDraft extends AsrFileAdvances {
  threads: number
}

export interface AsrSceneChange {
  threads: number
  advances: Omit<AsrFileAdvances, 'fileAudioDenoise'>
  fileAudioDenoise: FileAudioDenoiseLevel
}

export interface AsrSceneInput {
  /** May be partial, or name a scene of an older version. */
  advances?: Partial<AsrFileAdvances>
  threads?: number
  fileAudioDenoise?: FileAudioDenoiseLevel
  maxThreads: number
}

export function normalizeDraftValues({
  advances,
  threads,
  fileAudioDenoise,
  maxThreads,
}: AsrSceneInput): AsrSceneDraft {
  return {
    ...normalizeAsrFileAdvances({ advances, unmatchedAsCustom: true }),
    threads: normalizeThreads(threads, maxThreads),
    fileAudioDenoise: resolveFileAudioDenoiseLevel(fileAudioDenoise),
  }
}

export function toAsrSceneChange({ threads, fileAudioDenoise, ...advances }: AsrSceneDraft): AsrSceneChange {
  return { threads, advances, fileAudioDenoise }
}

/** A draft that began as a scene and still has a scene's values is that scene; any other is custom. */
export function withTunedAsrScene(tuned: AsrSceneDraft): AsrSceneDraft {
  const scene = resolveAsrScenePresetStrict(tuned, { unmatchedAsCustom: true })
  if (scene === 'custom') return { ...tuned, vadPreset: scene, vadCustom: true }
  return { ...tuned, ...resolveAsrFileAdvancesByPreset(scene), fileAudioDenoise: tuned.fileAudioDenoise }
}
