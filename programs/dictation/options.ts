import { availableParallelism } from 'node:os'
import { Flags } from '../common/flags'
import { clamp, milliseconds, type Warn, within } from '../common/number-flags'
import { SAMPLE_RATE, samplesIn } from '../common/samples'
import { DECODE_SWITCHES, readDecodeFlags } from '../whisper/live/decode-flags'
import type { PauseRules } from '../whisper/live/line-cutters'
import type { LiveOptions } from '../whisper/live/listen-live'
import { shippedVoiceModel } from '../whisper/voice/detectors'

const SWITCHES = [...DECODE_SWITCHES, '--auto-punct', '--final-vad', '--keep-sound']
/** Whisper hears no more at once. */
const WINDOW_MS = 30_000
/** Enough for the first sound of a word that had to be cut, and too little for a whole word, which would come twice. */
const OVERLAP = samplesIn(60)
/**
 * They describe a measure of loudness and a sliding window. Here a voice detector finds the pauses, also in noise, and
 * each decode hears its whole line.
 */
const SUPERSEDED = [
  ...['--length', '--rms-frame-ms', '--silence-sample-size'],
  ...['--keep-context-ms', '--final-vad-overlap'],
]

export interface Options extends LiveOptions {
  pauses: PauseRules
  /** For "BATCH_DONE", which decodes all of a dictation anew. An hour of it takes 230 MB. */
  keepsSound: boolean
}

/** Reads the command line. Whatever on it cannot take effect is reported through `warn`. */
export function parseOptions(args: readonly string[], warn: Warn, cores = availableParallelism()): Options {
  const flags = new Flags(args, SWITCHES)
  const isTuned = flags.has('--final-vad')
  const options: Options = {
    ...readDecodeFlags(flags, warn, cores),
    live: {
      step: milliseconds(flags, '--step', 1500),
      minPreview: SAMPLE_RATE,
      warmup: 0,
      linesOnly: flags.has('--lines-only'),
    },
    pauses: readPauseRules(flags, isTuned, warn),
    keepsSound: flags.has('--keep-sound'),
    endsWithFullStop: flags.has('--auto-punct'),
    voiceModelPath: (isTuned && flags.text('--final-vad-model')) || shippedVoiceModel(),
  }
  for (const name of SUPERSEDED) flags.text(name)
  for (const name of flags.unread()) warn(`${name} is unknown or has no effect with the other options`)
  return options
}

function readPauseRules(flags: Flags, isTuned: boolean, warn: Warn): PauseRules {
  const longest = (name: string, unit: number) =>
    samplesIn(within(flags, name, warn, (asked) => clamp(asked, 1000 / unit, WINDOW_MS / unit)) ?? WINDOW_MS / unit) *
    unit
  const rules = {
    minSilence: milliseconds(flags, '--initial-silence-ms', 700),
    maxSpeech: longest('--max-window-ms', 1),
    overlap: OVERLAP,
  }
  if (!isTuned)
    return { threshold: 0.5, releaseThreshold: 0.35, minSpeech: samplesIn(150), padding: samplesIn(200), ...rules }
  const threshold = flags.number('--final-vad-threshold') ?? 0.5
  return {
    threshold,
    releaseThreshold: Math.max(threshold - 0.15, 0.01),
    minSilence: Math.max(rules.minSilence, milliseconds(flags, '--final-vad-min-silence-ms', 100)),
    minSpeech: milliseconds(flags, '--final-vad-min-speech-ms', 250),
    maxSpeech: Math.min(rules.maxSpeech, longest('--final-vad-max-speech-s', 1000)),
    padding: milliseconds(flags, '--final-vad-speech-pad-ms', 30),
    overlap: OVERLAP,
  }
}
