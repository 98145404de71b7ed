/*
 * Turns the command line into the options for live listening. The segmentation mode is read first,
 * as it decides which other options are read at all; parseCutting then reads those for the chosen
 * way to cut lines. An option that stays unread is reported at the end, so reading one also marks
 * it as known, and all reads have to come before that report.
 */
import { availableParallelism } from 'node:os'
import { Flags } from '../common/flags'
import { clamp, milliseconds, seconds, type Warn, within } from '../common/number-flags'
import { SAMPLE_RATE, samplesIn } from '../common/samples'
import { DECODE_SWITCHES, readDecodeFlags } from '../whisper/live/decode-flags'
import type { PauseRules, WindowRules } from '../whisper/live/line-cutters'
import type { LiveOptions } from '../whisper/live/listen-live'
import { VOICE_PADDING } from '../whisper/live/voices'
import { FRAME_SAMPLES, shippedVoiceModel } from '../whisper/voice/detectors'

const SWITCHES = [...DECODE_SWITCHES, '--auto-punct', '--vad-use-gpu']
/** Whisper hears no more at once. */
const WINDOW_MS = 30_000
/**
 * Counted in samples, unlike the limits in milliseconds around it, because it goes into the rules
 * unconverted.
 */
const LONGEST_LOUDNESS_LINE = 15 * SAMPLE_RATE
const SHORTEST_LINE_MS = 1000

/**
 * The mode picks the shape: fixed windows when off, pauses found by loudness for rms, or by the
 * voice detector for silero.
 */
type Cutting =
  | ({ mode: 'off' } & WindowRules)
  | { mode: 'rms'; frameLength: number; rules: PauseRules }
  | { mode: 'silero'; blockLength: number; rules: PauseRules }

export interface Options extends LiveOptions {
  cutting: Cutting
}

/** Reads the command line. Whatever on it cannot take effect is reported through `warn`. */
export function parseOptions(args: readonly string[], warn: Warn, cores = availableParallelism()): Options {
  const flags = new Flags(args, SWITCHES)
  const mode = flags.oneOf('--segmentation-mode', ['off', 'rms', 'silero']) ?? 'off'
  // Outside their modes the preview, warm-up and voice model options are not read, and so the
  // report below names them.
  const options: Options = {
    ...readDecodeFlags(flags, warn, cores),
    live: {
      step: milliseconds(flags, '--step', 1500),
      minPreview: mode === 'off' ? 0 : seconds(flags, '--min-decode-seconds', 1),
      warmup: mode === 'off' ? milliseconds(flags, '--startup-warmup', 0) : 0,
      linesOnly: flags.has('--lines-only'),
    },
    cutting: parseCutting(mode, flags, warn),
    endsWithFullStop: flags.has('--auto-punct') && mode !== 'off',
    voiceModelPath: (mode === 'silero' && flags.text('--vad-model')) || shippedVoiceModel(),
  }
  if (flags.has('--vad-use-gpu')) warn('--vad-use-gpu has no effect: the voice detector runs on the processor only')
  // Having been read above, the switch no longer counts as unread, so it needs a warning of its
  // own.
  if (flags.has('--auto-punct') && mode === 'off') {
    warn('--auto-punct has no effect: lines of a fixed length end anywhere in a sentence')
  }
  // The longest line is asked for in every mode, and counts where nothing else ends one.
  flags.text('--length')
  for (const name of flags.unread()) warn(`${name} is unknown or has no effect with the other options`)
  return options
}

function parseCutting(mode: Cutting['mode'], flags: Flags, warn: Warn): Cutting {
  if (mode === 'off') {
    // Asking for 500 gives lines of 1000 ms, 45000 gives 30000, and no option gives 5000.
    const length = within(flags, '--length', warn, (asked) => clamp(asked, SHORTEST_LINE_MS, WINDOW_MS)) ?? 5000
    return {
      mode,
      length: samplesIn(length),
      keep: milliseconds(flags, '--keep', 200),
      lookahead: milliseconds(flags, '--ingress-lookahead', 0),
      resetSilence: milliseconds(flags, '--reset-silence', 0),
    }
  }
  if (mode === 'rms') {
    // At least one sample, as a frame of none would hold nothing to measure.
    const frameLength = Math.max(1, milliseconds(flags, '--rms-frame-ms', 100))
    const threshold = flags.number('--vad-energy-threshold') ?? 0.02
    const rules = {
      threshold,
      // Words fade out: what follows a loud vowel is still speech.
      releaseThreshold: threshold / 2,
      minSilence: milliseconds(flags, '--vad-min-silence-duration-ms', 300),
      minSpeech: 0,
      maxSpeech: LONGEST_LOUDNESS_LINE,
      padding: Math.max(frameLength, VOICE_PADDING),
      overlap: 0,
    }
    return { mode, frameLength, rules }
  }
  const threshold = flags.number('--vad-threshold') ?? 0.5
  const longest = within(flags, '--vad-max-speech-duration-s', warn, (asked) => clamp(asked, 1, WINDOW_MS / 1000))
  // The release threshold stays above zero: 0.5 gives 0.35, but 0.1 gives 0.01 and not -0.05.
  const rules = {
    threshold,
    releaseThreshold: Math.max(threshold - 0.15, 0.01),
    minSilence: milliseconds(flags, '--vad-min-silence-duration-ms', 100),
    minSpeech: milliseconds(flags, '--vad-min-speech-duration-ms', 250),
    maxSpeech: (longest ?? WINDOW_MS / 1000) * SAMPLE_RATE,
    padding: milliseconds(flags, '--vad-speech-pad-ms', 30),
    overlap: seconds(flags, '--vad-samples-overlap', 0.1),
  }
  // Blocks hold whole detector frames: the asked length is rounded down, but to no less than one
  // frame.
  const frames = Math.max(1, Math.floor(milliseconds(flags, '--vad-frame-ms', 200) / FRAME_SAMPLES))
  return { mode, blockLength: frames * FRAME_SAMPLES, rules }
}
