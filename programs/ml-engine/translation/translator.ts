/*
 * Translates texts with an Opus-MT model. Loading opens the tokenizer, encoder and decoder in turn
 * and answers a function that keeps them. That function splits each text into sentences, halves
 * those that are too long, and has `Marian` translate them in batches sorted by length. The
 * results are then joined in the order of the texts.
 */
import { readFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { basename, join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { Tokenizer } from '@huggingface/tokenizers'
import { cutAtBlanks } from '@shared/translation/cut-text'
import { ONNX_FOLDER_NAME, OpusMTCommonFiles, OpusMTFileName, type OpusMTType } from '@shared/translation/opus-mt'
import { joinTexts } from '@shared/utils/join-texts'
import { openModel } from '../native/onnx-runtime'
import { Marian, type MarianConfig } from './marian'

/** Longer inputs cost far more than their share, and beyond 512 tokens the model fails. */
const LONGEST_INPUT = 120
/**
 * With this, 40 sentences make batches of 16, 16 and 8.
 */
const SENTENCES_AT_ONCE = 16
const MOST_THREADS = 4

/** Models into several languages are told which one by their first token. */
const TARGET_MARKS: Record<string, string> = { 'en-zh': '>>cmn_Hans<<', 'en-ar': '>>ara<<', 'en-vi': '>>vie<<' }

interface Sentence {
  tokens: number[]
  /** Line breaks that follow it. */
  breaks: string
}

export type Translate = (texts: string[]) => Promise<string[]>

export function loadTranslator(folder: string, type: OpusMTType, onProgress: (part: number, stage: string) => void) {
  const readJson = (name: string) => JSON.parse(readFileSync(join(folder, name), 'utf8'))
  const { encoder, decoder } = OpusMTFileName[type]
  // A machine with 8 processors gets 4 threads, one with 2 gets 2.
  const threads = Math.min(MOST_THREADS, availableParallelism())
  const open = (name: string) => openModel(join(folder, ONNX_FOLDER_NAME, name), threads)

  onProgress(0, 'tokenizer')
  const tokenizer = new Tokenizer(readJson(OpusMTCommonFiles.tokenizer), readJson(OpusMTCommonFiles.tokenizerConfig))
  const config: MarianConfig = readJson(OpusMTCommonFiles.config)
  onProgress(0.1, 'encoder')
  const encoderModel = open(encoder)
  onProgress(0.4, 'decoder')
  const marian = new Marian(encoderModel, open(decoder), config)
  onProgress(0.9, 'first-translation')

  // "opus-mt-en-zh" gives the pair "en-zh", which selects the mark, and the language "en", whose
  // rules find the ends of sentences.
  const pair = basename(folder).replace(/^opus-mt-/, '')
  const [language = 'en'] = pair.split('-')
  const mark = tokenizer.token_to_id(TARGET_MARKS[pair] ?? '')
  const sentences = new Intl.Segmenter(language, { granularity: 'sentence' })
  // The mark is part of the tokens, so it counts towards the longest input, and each half of a cut
  // sentence gets its own.
  const encode = (text: string) => [...(mark === undefined ? [] : [mark]), ...tokenizer.encode(text).ids]

  // Calls itself on the pieces until each is short enough, because the number of tokens is known
  // only after encoding. A single character is accepted at any token count, which ends the
  // recursion.
  function toSentences(text: string): Sentence[] {
    const tokens = encode(text.trim())
    // Of the blanks at the end only the line breaks are kept: ". \r\n\n" leaves two.
    const breaks = /\s*$/.exec(text)?.[0].replace(/[^\n]/g, '') ?? ''
    if (tokens.length <= LONGEST_INPUT || text.length < 2) return [{ tokens, breaks }]
    return cutAtBlanks(text, Math.ceil(text.length / 2)).flatMap(toSentences)
  }

  const translate: Translate = async (texts) => {
    // Blank segments are dropped here, so a blank text has no sentences and comes out as an empty
    // string.
    const split = texts.map((text) =>
      [...sentences.segment(text)].flatMap(({ segment }) => (segment.trim() ? toSentences(segment) : [])),
    )
    // Sentences of a like length go together, since the shorter ones are padded.
    const waiting = split.flat().sort((one, other) => one.tokens.length - other.tokens.length)
    // Keyed by the sentence object, not its words, so equal sentences stay apart and each result
    // finds its place again after the sorting.
    const translated = new Map<Sentence, string>()
    // Without sentences this loop does not run, so the model is not given an empty batch.
    for (let start = 0; start < waiting.length; start += SENTENCES_AT_ONCE) {
      const batch = waiting.slice(start, start + SENTENCES_AT_ONCE)
      const answers = marian.generate(batch.map(({ tokens }) => tokens))
      for (const [index, answer] of answers.entries()) {
        translated.set(batch[index] as Sentence, tokenizer.decode(answer, { skip_special_tokens: true }).trim())
      }
      // `generate` blocks the thread for a whole batch, so other events get their turn here.
      await nextTurn()
    }
    return split.map((parts) =>
      parts.reduce((text, part) => joinTexts(text, `${translated.get(part)}${part.breaks}`), '').trim(),
    )
  }
  return translate
}
