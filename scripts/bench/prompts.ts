import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { gunzipSync } from 'node:zlib'
import { levenshteinWords } from '@shared/asr/word-errors'
import type { Sentence } from '../../tests/support/librivox'

// What a telephone system says, in the voices of four people, from Debian's asterisk-core-sounds-*.

const SPEAKERS = { en: 'en_US_f_Allison', es: 'es_MX_f_Allison', fr: 'fr_CA_f_June', it: 'it_IT_m_Carlo' }
export type PromptLanguage = keyof typeof SPEAKERS
export const PROMPT_LANGUAGES = Object.keys(SPEAKERS) as PromptLanguage[]

const SHORTEST = 7
/** Numbers can be written in two ways, and brackets hold remarks. */
const UNCERTAIN = /[\d()[\]<>]/

const hashOf = (text: string) => createHash('sha256').update(text).digest('hex')

/** So many words of one speaker, always the same ones. Sentences that resemble each other are kept apart. */
export function promptsIn(language: PromptLanguage, words: number): Sentence[] {
  const name = `asterisk-core-sounds-${language}/core-sounds-${language}.txt.gz`
  const list = gunzipSync(readFileSync(`/usr/share/doc/${name}`)).toString()
  const prompts = [...list.matchAll(/^([\w/-]+): *(.*\S)/gm)]
    .map(([, file, text = '']) => ({ path: `/usr/share/asterisk/sounds/${SPEAKERS[language]}/${file}.wav`, text }))
    .filter(({ path, text }) => !UNCERTAIN.test(text) && wordsOf(text).length >= SHORTEST && existsSync(path))
  const different = [...new Map(prompts.map((prompt) => [wordsOf(prompt.text).join(' '), prompt])).values()]
  let left = words
  return different
    .toSorted((a, b) => (hashOf(a.text) < hashOf(b.text) ? -1 : 1))
    .filter(({ text }) => {
      const isWanted = left > 0
      left -= wordsOf(text).length
      return isWanted
    })
}

/** Without accents, which the list of texts often lacks. */
export const wordsOf = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .match(/\p{L}+/gu) ?? []

/** How many words must be changed, added or dropped to turn what was heard into what was said. */
export function wrongWords(heard: string, said: readonly Sentence[]): number {
  return levenshteinWords(wordsOf(heard), wordsOf(said.map(({ text }) => text).join(' ')))
}
