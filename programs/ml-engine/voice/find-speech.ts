/*
 * Turns the voice flags into settings for a speech search, then runs that search over a recording.
 * `readSpeechSearch` picks one of two detectors and joins its settings with the length limits both
 * share. `findSpeech` feeds the audio to a new detector from start to end, collects its spans, and
 * shapes them with the helpers for segments. Positions and lengths are in samples throughout,
 * while the flags come in milliseconds or seconds.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Flags } from '../../common/flags'
import { type Span, samplesIn } from '../../common/samples'
import type { Audio } from '../audio'
import { installedPath } from '../native/install'
import type { Sherpa } from '../native/sherpa'
import { EnergyDetector, SileroDetector, type VoiceDetector } from './detectors'
import { joinShort, splitLong, startEarlier } from './segments'

const READ_AT_ONCE = samplesIn(30_000)
const SHORTEST_LIMIT_MS = 500

export const installedSileroModel = () => installedPath('models', 'silero_vad.onnx')

export interface SpeechSearch {
  createDetector(sherpa: Sherpa): VoiceDetector
  /** Lengths are in samples. */
  backtrack: number
  shortest: number
  longest: number
  searchWindow: number
}

export function readSpeechSearch(flags: Flags): SpeechSearch {
  // Naming a model is enough to choose silero. With neither flag, speech is told by its loudness.
  const mode = flags.oneOf('--vad-mode', ['silero', 'energy']) ?? (flags.has('--vad-model') ? 'silero' : 'energy')
  const { maxSpeechMs, ...detection } = mode === 'silero' ? readSilero(flags) : readEnergy(flags)
  // A 0 counts as not given on both sides. With `--vad-max-segment-ms 0` and `--vad-max-speech
  // 15`, the limit is the smaller of 20,000 and 15,000, so 15,000 ms.
  const longestMs = Math.min(flags.number('--vad-max-segment-ms') || 20_000, maxSpeechMs || Number.POSITIVE_INFINITY)
  return {
    ...detection,
    shortest: samplesIn(flags.number('--vad-min-segment-ms') ?? 300),
    longest: samplesIn(Math.max(SHORTEST_LIMIT_MS, longestMs)),
    searchWindow: samplesIn(Math.max(0, flags.number('--vad-split-search-window-ms') ?? 1200)),
  }
}

function readSilero(flags: Flags) {
  const options = {
    model: flags.text('--vad-model') ?? installedSileroModel(),
    threshold: flags.number('--vad-threshold'),
    minSilence: flags.number('--vad-min-silence'),
    minSpeech: flags.number('--vad-min-speech'),
    maxSpeech: flags.number('--vad-max-speech'),
  }
  return {
    createDetector: (sherpa: Sherpa): VoiceDetector => new SileroDetector(sherpa, options),
    backtrack: samplesIn(Math.max(0, flags.number('--silero-start-backtrack-ms') ?? 240)),
    // The library treats its longest speech as a hint only.
    maxSpeechMs: (options.maxSpeech ?? 0) * 1000,
  }
}

function readEnergy(flags: Flags) {
  const threshold = flags.number('--energy-threshold') ?? 0.02
  const minSilenceMs = flags.number('--energy-min-silence-ms') ?? 300
  return {
    createDetector: () => new EnergyDetector({ frameMs: 20, minSilenceMs, isLoud: (rms) => rms > threshold }),
    backtrack: 0,
    maxSpeechMs: 0,
  }
}

/** The stretches of speech in a file, in order and of a length fit for recognition. */
export async function findSpeech(
  sherpa: Sherpa,
  audio: Audio,
  { createDetector, backtrack, shortest, longest, searchWindow }: SpeechSearch,
  onProgress: (fraction: number) => void,
): Promise<Span[]> {
  const detector = createDetector(sherpa)
  const spans: Span[] = []
  for (let start = 0; start < audio.length; start += READ_AT_ONCE) {
    const end = Math.min(start + READ_AT_ONCE, audio.length)
    spans.push(...detector.push(audio.read({ start, end })))
    onProgress(end / audio.length)
    // Gives timers and other waiting work a turn, as the loop would otherwise hold the thread
    // until the file ends.
    await nextTurn()
  }
  spans.push(...detector.finish())
  // The order matters. Starts move first, so that the cut measures the lengthened spans. Joining
  // comes last and keeps within `longest`, so it cannot undo a cut.
  return joinShort(splitLong(startEarlier(spans, backtrack), audio, longest, searchWindow, shortest), shortest, longest)
}
