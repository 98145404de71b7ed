/*
 * Defines which parameters the assistant may change and turns an untyped reply into a bounded
 * patch. A rule carries its label, its meaning, its notation and the function that reads a value,
 * so the request, the check and the preview draw on one table. rulesOf picks the table for a mode;
 * describeRules writes it out for the model, normalizePatch applies it to the reply, and previewOf
 * lists the outcome. Rules are either single values or groups, and groups go one level deep.
 */
import { I18nKey } from '@shared/i18n/keys'
import { isRecord } from '@shared/utils/is-record'

export type AssistantMode = 'whisper' | 'asr'
/**
 * Holds only the keys to change. Its values are untyped, so code that reads them relies on
 * normalizePatch having run first.
 */
export type ParamPatch = Record<string, unknown>

interface Value {
  /** A translation key. */
  label: string
  /** For the model. */
  meaning: string
  /** What a reply's value becomes; undefined drops it. */
  read(value: unknown): unknown
  /** The notation in the request. */
  notation: string
}

/**
 * A group's fields are plain values, so a group cannot contain another. previewOf counts on this
 * when it builds its prefix.
 */
type Rule = Value | { fields: Record<string, Value> }
type Rules = Record<string, Rule>

/** Texts that only look like numbers do not count. */
function number(label: string, meaning: string, min: number, max: number, isWhole = false): Value {
  // The bounds in the notation are the ones that read enforces, so the model is told the limits
  // its answer will meet.
  return {
    label,
    meaning,
    notation: `${isWhole ? 'integer' : 'number'}(${min}-${max})`,
    read(value) {
      // JSON cannot carry NaN, but a number as large as 1e999 parses to Infinity. It is dropped
      // here instead of becoming the maximum.
      if (typeof value !== 'number' || !Number.isFinite(value)) return undefined
      // A number out of range is moved to the nearest bound, not dropped: 1.7 for a range of 0 to
      // 1 becomes 1.
      const limited = Math.min(Math.max(value, min), max)
      // Rounding comes last. With whole bounds it cannot leave the range: 9.6 limited to 4 stays
      // 4.
      return isWhole ? Math.round(limited) : limited
    },
  }
}

const whole = (label: string, meaning: string, min: number, max: number) => number(label, meaning, min, max, true)

const boolean = (label: string, meaning: string): Value => ({
  label,
  meaning,
  notation: 'boolean',
  // Takes neither 'true' nor 1, only a real boolean. The comparison with undefined in
  // normalizePatch lets false through as a change.
  read: (value) => (typeof value === 'boolean' ? value : undefined),
})

const MOST_PROMPTS = 50

function texts(value: unknown): string[] | undefined {
  if (!Array.isArray(value)) return undefined
  // A blank text or another type yields an empty list, which flatMap removes. The limit is applied
  // afterwards, so such entries do not use up places: [' a ', '', 3, 'b'] gives ['a', 'b'].
  return value.flatMap((text) => (typeof text === 'string' && text.trim()) || []).slice(0, MOST_PROMPTS)
}

/**
 * Serves both the notation and the check, so a name added here is offered and accepted at once.
 */
const STRATEGIES = ['Greedy', 'Beam Search']
const { params } = I18nKey
const { transcription } = I18nKey.settings
const { vad, strategy, limitSegment, fallback } = params

/**
 * The inner maximum keeps the upper bound from falling below the lower one: a maxThreads of 0
 * gives the range 1 to 1.
 */
const threads = (maxThreads: number) =>
  whole(params.cpuThreads, 'processor threads for the run', 1, Math.max(1, maxThreads))

const whisperRules = (maxThreads: number): Rules => ({
  isUseGPU: boolean(params.useGPU, 'run on the graphics card'),
  threads: threads(maxThreads),
  useVad: boolean(I18nKey.transcription.assistant.useVad, 'find the speech first and skip silence'),
  isLimitSegment: boolean(limitSegment.title, 'break long lines, as subtitles need it'),
  noSpeechThreshold: number(params.noSpeechThreshold, 'skip a passage that is this surely without speech', 0, 1),
  vadThreshold: number(vad.threshold, 'how sure the detector must be of speech', 0, 1),
  vadMinSpeechDurationMs: whole(vad.minSpeech, 'shorter sounds are skipped', 0, 1000),
  vadMinSilenceDurationMs: whole(vad.minSilence, 'pause that ends a stretch of speech', 0, 1000),
  vadMaxSpeechDurationS: whole(vad.maxSpeech, 'longer speech is cut', 5, 120),
  vadSpeechPadMs: whole(vad.speechPad, 'sound kept around speech', 0, 500),
  maxContext: whole(params.maxContext, 'tokens of earlier text that the model sees', 0, 1000),
  strategy: {
    fields: {
      type: {
        label: strategy.title,
        meaning: 'how words are chosen',
        notation: STRATEGIES.map((name) => `"${name}"`).join(' | '),
        // The match is exact, including case. 'greedy' finds nothing, so the field is left out.
        read: (value) => STRATEGIES.find((name) => name === value),
      },
      bestOf: number(strategy.bestOf, 'candidates', 0, 8),
      beamSize: number(strategy.beamSize, 'readings followed at once', 0, 8),
    },
  },
  segment: {
    fields: {
      maxLen: whole(limitSegment.maxLen, 'characters in a line', 1, 1000),
      splitOnWord: boolean(limitSegment.splitOnWord, 'never break a word'),
    },
  },
  fallback: {
    fields: {
      entropyThreshold: number(fallback.entropyThreshold, 'a passage that repeats more is tried again', 0, 10),
      logProbabilityThreshold: number(fallback.logProbabilityThreshold, 'a less likely passage is tried again', -10, 0),
      isUseTemperature: boolean(fallback.useTemperature, 'set the temperature'),
      temperature: number(fallback.temperature, 'how freely words are chosen', 0, 1),
      temperatureIncrements: number(fallback.temperatureIncrements, 'its rise with each retry', 0, 1),
    },
  },
  prompts: {
    label: params.prompts,
    meaning: 'names and terms that occur in the recording',
    notation: `string[] (max ${MOST_PROMPTS} items)`,
    read: texts,
  },
})

/**
 * Units differ between neighbours: the two silero durations are in seconds, the keys ending in Ms
 * in milliseconds. There are no groups here, so a patch for this mode is flat.
 */
const asrRules = (maxThreads: number): Rules => ({
  threads: threads(maxThreads),
  sileroPositiveThreshold: number(vad.sileroPositiveThreshold, 'how sure speech has begun', 0.1, 0.95),
  sileroNegativeThreshold: number(
    I18nKey.transcription.assistant.sileroNegativeThreshold,
    'how sure speech has ended; kept for existing presets',
    0,
    0.9,
  ),
  sileroMinSpeechDuration: number(vad.sileroMinSpeechDuration, 'shorter sounds are skipped, in seconds', 0.05, 2),
  sileroMaxSpeechDuration: number(vad.sileroMaxSpeechDuration, 'longer speech is cut, in seconds', 5, 60),
  vadMinSegmentMs: whole(transcription.minSegmentDurationMs, 'shortest segment', 200, 8000),
  vadMaxSegmentMs: whole(transcription.maxSegmentDurationMs, 'longest segment', 2000, 60_000),
  vadSplitSearchWindowMs: whole(transcription.realtimeLengthMs, 'window in which a place to cut is sought', 200, 5000),
  vadPaddingMs: whole(vad.speechPad, 'sound kept around speech; too much may repeat text', 0, 800),
  sileroStartBacktrackMs: whole(vad.sileroStartBacktrack, 'lead-in for silero only; 0 turns it off', 0, 800),
})

/** What the assistant may change. The same rules are told to the model, applied to its reply, and shown to the user. */
export const rulesOf = (mode: AssistantMode, maxThreads: number): Rules =>
  mode === 'whisper' ? whisperRules(maxThreads) : asrRules(maxThreads)

const isGroup = (rule: Rule): rule is { fields: Record<string, Value> } => 'fields' in rule

/**
 * One line for each rule. With 8 threads the first kind reads `- threads: integer(1-8) | processor
 * threads for the run`; a group lists its fields' notations in braces and then their meanings, in
 * the same order.
 */
export function describeRules(rules: Rules): string[] {
  return Object.entries(rules).map(([key, rule]) => {
    if (!isGroup(rule)) return `- ${key}: ${rule.notation} | ${rule.meaning}`
    const fields = Object.entries(rule.fields)
    const notations = fields.map(([name, { notation }]) => `${name}: ${notation}`).join(', ')
    return `- ${key}: { ${notations} } | ${fields.map(([, { meaning }]) => meaning).join('; ')}`
  })
}

/** Keeps the known keys within their bounds, in the order of the rules, and names the others. */
export function normalizePatch(rules: Rules, reply: unknown): { patch: ParamPatch; droppedKeys: string[] } {
  // Also ends the recursion for a group that the reply leaves out: its value is undefined, so it
  // adds neither a patch nor dropped keys.
  if (!isRecord(reply)) return { patch: {}, droppedKeys: [] }
  // Object.hasOwn keeps inherited names such as 'toString' from passing as known keys.
  const droppedKeys = Object.keys(reply).filter((key) => !Object.hasOwn(rules, key))
  const patch: ParamPatch = {}
  for (const [key, rule] of Object.entries(rules)) {
    let value: unknown
    if (isGroup(rule)) {
      const group = normalizePatch(rule.fields, reply[key])
      // Nested names follow the unknown top-level ones and carry their group, as in ['model',
      // 'strategy.temperature'].
      droppedKeys.push(...group.droppedKeys.map((name) => `${key}.${name}`))
      // A group with nothing usable is left out altogether. An empty object would make the patch
      // look filled to askAssistant, which counts its keys.
      value = Object.keys(group.patch).length > 0 ? group.patch : undefined
    } else value = rule.read(reply[key])
    if (value !== undefined) patch[key] = value
  }
  return { patch, droppedKeys }
}

export interface PreviewEntry {
  option: string
  label: string
  value: string
}

/** The changes of a patch, one by one. */
export function previewOf(rules: Rules, patch: ParamPatch, prefix = ''): PreviewEntry[] {
  // Expects a patch that normalizePatch made with these rules, since a group's value is taken for
  // an object without a check. bestOf within strategy becomes the option 'strategy.bestOf', which
  // stays unique in the list.
  return Object.entries(patch).flatMap(([key, value]) => {
    const rule = rules[key]
    if (!rule) return []
    if (isGroup(rule)) return previewOf(rule.fields, value as ParamPatch, `${key}.`)
    return { option: prefix + key, label: rule.label, value: Array.isArray(value) ? value.join(', ') : String(value) }
  })
}
