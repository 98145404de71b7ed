import type { Flags } from '../../common/flags'
import { samplesIn } from '../../common/samples'
import type { Sherpa } from '../native/sherpa'
import { EnergyDetector, SileroDetector, type VoiceDetector } from '../voice/detectors'
import { installedSileroModel } from '../voice/find-speech'

export const LIVE_SWITCHES = [
  '--enable-dynamic-window',
  '--skip-leading-silence',
  '--smart-preview-dedup',
  '--conservative-noise-floor',
  '--enable-commit-done',
  '--voice-enhance',
]

const MODES = ['fixed-window', 'energy-vad-two-line', 'silero-vad-two-line'] as const
/** The most that every architecture takes at once. */
const LONGEST_WINDOW_MS = 25_000
const QUIET_ROOM_RMS = 0.003
const DIGITAL_SILENCE_RMS = 0.0005

/** Lengths are in samples. */
export interface LiveOptions {
  mode: (typeof MODES)[number]
  /** New audio between two previews. */
  step: number
  /** Audio that the first preview waits for. */
  minDecode: number
  /** A window that reaches `longest` without a pause is committed up to its quietest point after `earliestCut`. */
  longest: number
  earliestCut: number
  /** The newest audio, in which a word may be under way, always goes to the next window. */
  boundaryKeep: number
  /** The stretch whose loudness is compared in the search for the quietest point. */
  quietStretch: number
  /** Whether a window opens only with speech, and how much of what came before it then keeps. */
  waitsForSpeech: boolean
  keep: number
  previewMinChars: number
  /** Whether a preview that differs from the last only in case or punctuation is held back. */
  smartPreviewDedup: boolean
  /** A shorter text waits, and goes out with the next commit. */
  minCommitChars: number
}

export function readLiveOptions(flags: Flags): LiveOptions {
  const mode = flags.oneOf('--mode', MODES) ?? 'silero-vad-two-line'
  const lengthMs = flags.number('--length-ms') ?? 5000
  const maxSpeech = mode === 'silero-vad-two-line' ? flags.number('--silero-max-speech-duration') : undefined
  const stretch = flags.has('--enable-dynamic-window') ? 3 : 1
  const longestMs = Math.max(200, Math.min(LONGEST_WINDOW_MS, (maxSpeech ? maxSpeech * 1000 : lengthMs) * stretch))
  return {
    mode,
    step: samplesIn(flags.number('--step-ms') ?? 1000),
    minDecode: samplesIn((flags.number('--min-decode-seconds') ?? 0.5) * 1000),
    longest: samplesIn(longestMs),
    earliestCut: samplesIn(Math.min(lengthMs, longestMs / 2)),
    boundaryKeep: samplesIn(Math.max(0, flags.number('--boundary-keep-ms') ?? 200)),
    quietStretch: samplesIn(Math.max(10, flags.number('--rms-frame-ms') ?? 200) / 2),
    waitsForSpeech: flags.has('--skip-leading-silence') || mode !== 'fixed-window',
    keep: samplesIn(flags.number('--keep-ms') ?? 200),
    previewMinChars: flags.number('--preview-min-chars') ?? 0,
    smartPreviewDedup: flags.has('--smart-preview-dedup'),
    minCommitChars: flags.number('--min-commit-chars') ?? 1,
  }
}

/** What tells each mode that the speaker has paused. */
export function createPauseDetector(sherpa: Sherpa, mode: LiveOptions['mode'], flags: Flags): VoiceDetector {
  const silenceMs = () => flags.number('--silence-threshold-ms') ?? 800
  if (mode === 'silero-vad-two-line') {
    return new SileroDetector(sherpa, {
      model: flags.text('--silero-vad-model-path') ?? installedSileroModel(),
      threshold: flags.number('--silero-threshold'),
      minSilence: flags.number('--silero-min-silence-duration') ?? silenceMs() / 1000,
      minSpeech: flags.number('--silero-min-speech-duration'),
      maxSpeech: flags.number('--silero-max-speech-duration'),
    })
  }
  if (mode === 'energy-vad-two-line') {
    const threshold = flags.number('--vad-energy-threshold') ?? 0.02
    return new EnergyDetector({
      frameMs: flags.number('--vad-frame-ms') ?? 20,
      minSilenceMs: flags.number('--vad-min-silence-ms') ?? silenceMs(),
      isLoud: (rms) => rms > threshold,
    })
  }
  return new EnergyDetector({
    frameMs: flags.number('--rms-frame-ms') ?? 200,
    minSilenceMs: silenceMs(),
    isLoud: aboveNoiseFloor(flags.number('--rms-silence-factor') ?? 1.8, flags.has('--conservative-noise-floor')),
  })
}

/** The floor follows a quieter frame at once and creeps up under louder ones. */
function aboveNoiseFloor(factor: number, isConservative: boolean): (rms: number) => boolean {
  const rise = isConservative ? 1.01 : 1.05
  let floor = QUIET_ROOM_RMS
  return (rms) => {
    floor = Math.max(DIGITAL_SILENCE_RMS, Math.min(rms, floor * rise))
    return rms > floor * factor
  }
}
