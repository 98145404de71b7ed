/*
 * Translates unchecked dictation settings into the arguments of the whisper runner. Numbers fall
 * back to defaults and are raised to floors that depend on each other, and switches need real
 * booleans. The arguments are built as small groups, where an empty group stands for an option
 * that is off, and are flattened at the end.
 */
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import type { DEFAULT_DICTATION_REALTIME_CONFIG } from '@shared/constants/live/defaults'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'
import { languageOf, numberOf, recordOf, type Unchecked } from './engine-settings'

type Realtime = typeof DEFAULT_DICTATION_REALTIME_CONFIG

/** The command line of the dictation runner. Only known names and numbers of the parameters get into it. */
export function buildDictationArgs(params: Unchecked, modelSaveFolder: string, realtime: Realtime): string[] {
  const { model } = params
  // This check also narrows the type, so that the file name below comes from the table of models
  // and not from the page.
  if (!isWhisperModel(model)) throw new Error(`Unknown whisper model: ${model}`)
  const advances = recordOf(params.advances)
  // A missing, unusable or zero step becomes 1500, and a step of 200 becomes 500.
  const step = Math.max(500, numberOf(advances.step) || 1500)
  // The length stays at least 1000 above the step, and the window below 1000 above the length: a
  // step of 5500 without a length gives 6500 and a window of at least 7500.
  const length = Math.max(numberOf(advances.length) || 6000, step + 1000)
  const threads = numberOf(advances.threads)
  return [
    ['--model', join(modelSaveFolder, WhisperModelData[model].fileName), '--language', languageOf(params)],
    ['--suppress-nst', '--step', `${step}`, '--length', `${length}`],
    ['--keep-context-ms', '250', '--initial-silence-ms', `${Math.max(400, realtime.silenceThresholdMs)}`],
    ['--silence-sample-size', '10', '--rms-frame-ms', '100'],
    ['--max-window-ms', `${Math.max(length + 1000, realtime.maxSegmentDurationMs)}`],
    params.isTranslateToEnglish === true ? ['--translate'] : [],
    advances.autoPunct === true ? ['--auto-punct'] : [],
    advances.isWaitDictationDone === true ? ['--keep-sound'] : [],
    typeof advances.flashAttn === 'boolean' ? [advances.flashAttn ? '--flash-attn' : '--no-flash-attn'] : [],
    advances.useGPU === true ? [] : ['--no-gpu', ...(threads ? ['--threads', `${threads}`] : [])],
    advances.useVad === true ? voiceArgs(realtime) : [],
  ].flat()
}

const voiceArgs = (realtime: Realtime) => [
  ...['--final-vad', '--final-vad-model', CONFIG.whisperCpp.vadModelPath],
  ...['--final-vad-threshold', `${realtime.finalVadThreshold}`],
  ...['--final-vad-min-speech-ms', `${realtime.finalVadMinSpeechDurationMs}`],
  ...['--final-vad-min-silence-ms', `${realtime.finalVadMinSilenceDurationMs}`],
  ...['--final-vad-max-speech-s', `${realtime.finalVadMaxSpeechDurationS}`],
  ...['--final-vad-speech-pad-ms', `${realtime.finalVadSpeechPadMs}`],
  ...['--final-vad-overlap', `${realtime.finalVadSamplesOverlap}`],
]
