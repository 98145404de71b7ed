/*
 * Turns the command line into one `Options` object, with lengths converted to samples and numbers
 * brought into range. `parseOptions` leaves decoding, line breaking and voice detection to a
 * function each, all reading from the same `Flags`. That object keeps track of what was read, and
 * the flags left over at the end are reported. A part that is switched off, such as `voice` or
 * `lines`, is left undefined.
 */
import { availableParallelism } from 'node:os'
import { TRY_OUTPUT_SIMPLIFY_PROMPT } from '@shared/constants/transcribe/whisper-cli-args'
import { Flags } from '../common/flags'
import { clamp, count, milliseconds, seconds, type Warn, within } from '../common/number-flags'
import { SAMPLE_RATE, samplesIn } from '../common/samples'
import type { ModelOptions } from '../whisper/library/model'
import { BEAM_SEARCH, type DecodeParams, GREEDY } from '../whisper/library/structs'
import type { SpeechRules } from '../whisper/voice/speech-tracker'

/**
 * These flags are only tested for presence; no value is read from them.
 */
const SWITCHES = [
  '--detect-language',
  '--flash-attn',
  '--no-flash-attn',
  '--no-gpu',
  '--output-json-full',
  '--print-progress',
  '--split-on-word',
  '--suppress-nst',
  '--translate',
  '--vad-per-segment',
]
const MAX_CANDIDATES = 8
const DEFAULT_THREADS = 4
/** The library lists every temperature from the first up to 1: it never ends on an empty list, nor on an endless one. */
const MAX_TEMPERATURE = 1
/**
 * A step of 0.001 is raised to this, which makes about a hundred temperatures from 0 to 1 and not
 * a thousand.
 */
const MIN_TEMPERATURE_STEP = 0.01
const MIN_SEGMENT_LIMIT_MS = 500
const MAX_INT = 2 ** 31 - 1
/** The model takes only the last 224 tokens of a prompt, and tokenizing 5,000 Chinese characters takes ten seconds. */
const MAX_PROMPT_LENGTH = 1500

/** All lengths are in samples. */
export interface VoiceOptions {
  /** Absent when speech is told by its loudness. */
  sileroPath?: string
  rules: SpeechRules
  padding: number
  mergeGap: number
  minSegment: number
  /**
   * Infinite when the flag is 0.
   */
  maxSegment: number
  splitSearchWindow: number
  /**
   * Each stretch of speech is then decoded by itself, without the pauses around it.
   */
  perSegment: boolean
}

export interface LineRules {
  /** In characters. */
  maxLength: number
  keepsWords: boolean
}

export interface Options {
  model: ModelOptions
  audioPath: string
  /** In samples; a duration of 0 reaches to the end. */
  range: { offset: number; duration: number }
  /**
   * The language is `auto` when it is to be detected, so it is never absent.
   */
  decode: DecodeParams & { language: string }
  /** Of what an earlier run has heard of the file. */
  languageBefore?: string
  lines?: LineRules
  /** Chinese is written in simplified characters only. */
  simplified: boolean
  /**
   * Absent when the mode is `off`. The pieces are then planned with lenient rules of their own.
   */
  voice?: VoiceOptions
  processors: number
  printProgress: boolean
  jsonPath?: string
}

/** Reads the command line. Whatever on it cannot take effect is reported through `warn`. */
export function parseOptions(args: readonly string[], warn: Warn, cores = availableParallelism()): Options {
  const flags = new Flags(args, SWITCHES)
  const audioPath = flags.text('-f') ?? flags.required('--file')
  // The ending is added to the whole name, so `talk.wav` gives `talk.wav.json`. Without the switch
  // `--output-file` isn't read, and is reported as having no effect.
  const jsonPath = flags.has('--output-json-full') ? `${flags.text('--output-file') ?? audioPath}.json` : undefined
  const processors = count(flags, '--processors', cores, warn) ?? 1
  // The processors share the cores. With 10 cores and 4 processors each gets at most 2 threads,
  // and the default of 4 falls to 2 as well.
  const threadLimit = Math.floor(cores / processors)
  const threads = count(flags, '--threads', threadLimit, warn) ?? Math.min(DEFAULT_THREADS, threadLimit)
  const voice = parseVoice(flags, warn)
  const decode = parseDecode(flags, warn)
  const options: Options = {
    model: {
      path: flags.required('--model'),
      useGpu: !flags.has('--no-gpu'),
      flashAttention: flags.has('--flash-attn') || !flags.has('--no-flash-attn'),
    },
    audioPath,
    range: { offset: milliseconds(flags, '--offset-t', 0), duration: milliseconds(flags, '--duration', 0) },
    decode: { ...decode, n_threads: threads, token_timestamps: true },
    languageBefore: flags.text('--language-before'),
    lines: parseLines(flags, warn),
    simplified: Boolean(flags.text('--prompt')?.endsWith(TRY_OUTPUT_SIMPLIFY_PROMPT)),
    voice,
    processors,
    printProgress: flags.has('--print-progress'),
    jsonPath,
  }
  // Has to come after all reading, or a flag read later would be reported too. This also catches
  // flags of the mode not chosen, such as `--energy-threshold` with silero.
  for (const name of flags.unread()) warn(`${name} is unknown or has no effect with the other options`)
  return options
}

function parseDecode(flags: Flags, warn: Warn): Options['decode'] {
  const beamSize = count(flags, '--beam-size', MAX_CANDIDATES, warn)
  // A negative number passes through here but is left out of the result below, as if the flag were
  // absent.
  const maxContext = within(flags, '--max-context', warn, (tokens) => Math.min(Math.floor(tokens), MAX_INT))
  // The wish is removed before the length is checked, so it neither counts towards the limit nor
  // takes room from the real prompt.
  const prompt = withoutWish(flags.text('--prompt'))
  if (prompt && maxContext === 0) warn('--prompt has no effect with --max-context 0')
  if (prompt && prompt.length > MAX_PROMPT_LENGTH)
    warn(`--prompt is too long, using its last ${MAX_PROMPT_LENGTH} characters`)
  // Detection alone ignores `--language`. The flag stays unread and is therefore reported.
  const detectOnly = flags.has('--detect-language')
  return {
    language: (!detectOnly && flags.text('--language')) || 'auto',
    detect_language: detectOnly,
    translate: flags.has('--translate'),
    initial_prompt: prompt?.slice(-MAX_PROMPT_LENGTH),
    n_max_text_ctx: maxContext !== undefined && maxContext >= 0 ? maxContext : undefined,
    suppress_nst: flags.has('--suppress-nst'),
    strategy: beamSize !== undefined && beamSize > 1 ? BEAM_SEARCH : GREEDY,
    beam_size: beamSize,
    best_of: count(flags, '--best-of', MAX_CANDIDATES, warn) ?? 5,
    temperature: within(flags, '--temperature', warn, (value) => clamp(value, 0, MAX_TEMPERATURE)),
    temperature_inc: within(flags, '--temperature-inc', warn, (step) =>
      step > 0 ? Math.max(step, MIN_TEMPERATURE_STEP) : 0,
    ),
    entropy_thold: flags.number('--entropy-thold'),
    logprob_thold: flags.number('--logprob-thold'),
    no_speech_thold: flags.number('--no-speech-thold'),
  }
}

/** This sentence at the end asks for simplified characters. The model would take it for something that was said. */
function withoutWish(prompt: string | undefined): string | undefined {
  // A prompt that holds nothing but the wish becomes undefined, the same as no prompt.
  return prompt?.endsWith(TRY_OUTPUT_SIMPLIFY_PROMPT)
    ? prompt.slice(0, -TRY_OUTPUT_SIMPLIFY_PROMPT.length).trim() || undefined
    : prompt
}

function parseLines(flags: Flags, warn: Warn): LineRules | undefined {
  // A value of 0.5 is floored to 0, and 0 means that lines are not broken at all.
  const maxLength = within(flags, '--max-len', warn, (length) => clamp(Math.floor(length), 0, MAX_INT))
  return maxLength ? { maxLength, keepsWords: flags.has('--split-on-word') } : undefined
}

function parseVoice(flags: Flags, warn: Warn): VoiceOptions | undefined {
  // Only the mode turns detection on. With `--vad-model` alone it stays off, and that flag is
  // reported as having no effect.
  const mode = flags.oneOf('--vad-mode', ['off', 'silero', 'energy']) ?? 'off'
  if (mode === 'off') return undefined
  // A limit of 0 is kept, as it stands for no limit below, while 200 is raised to 500. Only an
  // absent flag leads to the default of 6000.
  const maxSegmentMs = within(
    flags,
    '--vad-max-segment-ms',
    warn,
    (limit) => limit && Math.max(limit, MIN_SEGMENT_LIMIT_MS),
  )
  return {
    sileroPath: mode === 'silero' ? flags.required('--vad-model') : undefined,
    rules: mode === 'silero' ? sileroRules(flags) : energyRules(flags),
    padding: milliseconds(flags, '--vad-padding-ms', 150),
    mergeGap: milliseconds(flags, '--vad-merge-gap-ms', 0),
    minSegment: milliseconds(flags, '--vad-min-segment-ms', 300),
    maxSegment: samplesIn(maxSegmentMs ?? 6000) || Number.POSITIVE_INFINITY,
    splitSearchWindow: milliseconds(flags, '--vad-split-search-window-ms', 1200),
    perSegment: flags.has('--vad-per-segment'),
  }
}

/**
 * The release threshold lies 0.15 below the threshold, so that speech doesn't break off at a brief
 * dip: 0.5 gives 0.35. A threshold of 0.1 would give a negative one, so it stops at 0.01.
 */
function sileroRules(flags: Flags): SpeechRules {
  const threshold = flags.number('--vad-threshold') ?? 0.5
  return {
    threshold,
    releaseThreshold: Math.max(threshold - 0.15, 0.01),
    minSpeech: seconds(flags, '--vad-min-speech', 0.25),
    minSilence: seconds(flags, '--vad-min-silence', 0.1),
    maxSpeech: seconds(flags, '--vad-max-speech', 30) || Number.POSITIVE_INFINITY,
  }
}

/**
 * There is no flag for the shortest or the longest speech in this mode: any length counts, up to
 * 30 seconds.
 */
function energyRules(flags: Flags): SpeechRules {
  const threshold = flags.number('--energy-threshold') ?? 0.02
  return {
    threshold,
    // Words fade out: what follows a loud vowel is still speech.
    releaseThreshold: threshold / 2,
    minSpeech: 0,
    minSilence: milliseconds(flags, '--energy-min-silence-ms', 300),
    maxSpeech: 30 * SAMPLE_RATE,
  }
}
