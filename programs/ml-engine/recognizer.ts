/*
 * Turns samples into text with a sherpa model, whether it decodes a piece as a whole or as a
 * stream. `loadRecognizer` has `loadDecoder` describe the model and build the matching decoder,
 * then wraps it with the rules about language. Each piece gets its own stream, a tail of silence
 * and one JSON result, which `parseResult` brings into a common form. The recognizer itself is
 * kept and used again for later pieces.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WhisperLanguage } from '@shared/types/enums'
import type { Flags } from '../common/flags'
import { joinSamples, SAMPLE_RATE, samplesIn } from '../common/samples'
import { ARCHITECTURES, type Architecture, describeModel } from './model-config'
import { releaseStreams, type Sherpa } from './native/sherpa'
import { log } from './output'

/**
 * Silence after each piece: a model gives its last word only once it has heard what follows. Encoders also shrink their
 * input several times over, and fail on less than this.
 */
const TAIL = samplesIn(300)
const STREAMING_TAIL = samplesIn(1000)

export interface RecognizerOptions {
  architecture: Architecture
  folder: string
  language?: string
  provider: string
  numThreads: number
}

export interface Recognition {
  text: string
  /** The language that the model heard, else the one that was asked for. */
  lang?: string
}

/** `onRelaxed` is called when the given language gave no text, and the model is asked again to choose its own. */
export type Recognize = (samples: Float32Array, onRelaxed?: () => void) => Promise<Recognition>
/**
 * Takes the language by its English name, such as "Cantonese", not by its code.
 */
type Decode = (samples: Float32Array, languageName?: string) => Promise<Recognition>

export function readRecognizerOptions(flags: Flags): RecognizerOptions {
  flags.required('--model-arch')
  flags.oneOf('--backend', ['auto', 'sherpa'])
  // Both an empty value and "auto" end as undefined, so the code below has one way to say that no
  // language was chosen.
  const language = flags.text('--language')
  // A thread count that is missing or 0 becomes 2. One of 0.4 rounds to 0 and is raised to 1, as
  // is a negative one.
  return {
    architecture: flags.oneOf('--model-arch', ARCHITECTURES) as Architecture,
    folder: flags.required('--model-dir'),
    language: language && language !== 'auto' ? language : undefined,
    provider: flags.text('--provider') || 'cpu',
    numThreads: Math.max(1, Math.round(flags.number('--num-threads') || 2)),
  }
}

export async function loadRecognizer(sherpa: Sherpa, options: RecognizerOptions): Promise<Recognize> {
  const { architecture, language } = options
  const decode = await loadDecoder(sherpa, options)
  const isSteered = architecture === 'qwen3-asr'
  if (architecture === 'cohere' && !language) log('WARN', 'This model cannot detect the language; assuming English')
  if (architecture !== 'cohere' && !isSteered && language) {
    log('INFO', 'This model takes no language; --language only labels the segments')
  }
  // This stays undefined unless the model can be steered and a language was given, which also
  // rules out a second attempt below.
  const languageName = isSteered && language ? englishNameOf(language) : undefined

  return async (samples, onRelaxed) => {
    // Counts calls, not streams: a piece that is decoded twice makes two streams but counts once.
    releaseStreams()
    const result = await decode(samples, languageName)
    // An empty text is final when no language was imposed. With "yue" imposed, it leads to a
    // second decoding, whose language is answered as the model reports it, without falling back to
    // "yue".
    if (result.text || !languageName) return { text: result.text, lang: result.lang ?? language }
    onRelaxed?.()
    return decode(samples)
  }
}

async function loadDecoder(sherpa: Sherpa, options: RecognizerOptions): Promise<Decode> {
  // This stands outside the `try`, so an error about a missing model file reaches the caller in
  // its own words.
  const { isStreaming, keys } = describeModel(options.architecture, options.folder, options.language)
  const config = {
    featConfig: { sampleRate: SAMPLE_RATE, featureDim: 80 },
    modelConfig: { ...keys, numThreads: options.numThreads, provider: options.provider },
  }
  // The `await` matters: without it a rejected promise would leave this block before the `catch`
  // could add the folder's name.
  try {
    return isStreaming ? streamingDecoder(sherpa, config) : await offlineDecoder(sherpa, config)
  } catch (error) {
    throw new Error(`The model in ${options.folder} could not be loaded: ${tryGetErrorMessage(error)}`)
  }
}

async function offlineDecoder(sherpa: Sherpa, config: object): Promise<Decode> {
  const recognizer = await sherpa.createOfflineRecognizerAsync(config)
  return async (heard, languageName) => {
    const stream = sherpa.createOfflineStream(recognizer)
    // The option belongs to this stream alone, so the next piece may be decoded without it on the
    // same recognizer.
    if (languageName) sherpa.offlineStreamSetOption(stream, 'language', languageName)
    const samples = joinSamples(heard, new Float32Array(TAIL))
    sherpa.acceptWaveformOffline(stream, { samples, sampleRate: SAMPLE_RATE })
    return parseResult(await sherpa.decodeOfflineStreamAsync(recognizer, stream))
  }
}

/**
 * Takes no language name, since the streaming models here are not steered.
 */
function streamingDecoder(sherpa: Sherpa, config: object): Decode {
  const recognizer = sherpa.createOnlineRecognizer(config)
  return async (heard) => {
    const stream = sherpa.createOnlineStream(recognizer)
    const samples = joinSamples(heard, new Float32Array(STREAMING_TAIL))
    sherpa.acceptWaveformOnline(stream, { samples, sampleRate: SAMPLE_RATE })
    // Tells the model that no more audio will come, so that it can work through what is left. The
    // loop ends when too little remains for another step.
    sherpa.inputFinished(stream)
    while (sherpa.isOnlineStreamReady(recognizer, stream)) {
      sherpa.decodeOnlineStream(recognizer, stream)
      // Each decoding step blocks the thread, so other events get their turn between two steps.
      await nextTurn()
    }
    return parseResult(sherpa.getOnlineStreamResultAsJson(recognizer, stream))
  }
}

/**
 * Trimming makes a text of blanks empty, which the check for a second attempt relies on. A result
 * without a language gives undefined.
 */
function parseResult(json: string): Recognition {
  const { text, lang } = JSON.parse(json) as Recognition
  return { text: text.trim(), lang: languageCodeOf(lang ?? '') }
}

/** Models name a language as "en", "<|en|>" or "English". */
function languageCodeOf(reported: string): string | undefined {
  // "<|en|>" becomes "en" and passes as a code. "German" fails the pattern by its capital and
  // length, and is found by comparing the English names of the known codes, which gives "de".
  const name = reported.replace(/[<|>]/g, '')
  if (/^[a-z]{2,3}$/.test(name)) return name
  return name
    ? Object.values(WhisperLanguage).find((code) => code !== 'auto' && englishNameOf(code) === name)
    : undefined
}

/**
 * `of` throws on a malformed code. "auto" is one, having four letters, which is why the search
 * above leaves it out.
 */
const englishNameOf = (code: string) => new Intl.DisplayNames('en', { type: 'language' }).of(code)
