import { readFileSync } from 'node:fs'
import { levenshteinWords } from '@shared/asr/word-errors'
import { execa } from 'execa'

// Five sentences of a real reader, 25 s in all, from Debian's pocketsphinx-testdata.

const FOLDER = '/usr/share/pocketsphinx/test/data/librivox'

export interface Sentence {
  /** 16 kHz, one channel. */
  path: string
  text: string
}

export const SENTENCES = [...readFileSync(`${FOLDER}/transcription`, 'utf8').matchAll(/<s> (.*) <\/s> \((.*)\)/g)].map(
  ([, text, name]) => ({ path: `${FOLDER}/${name}.wav`, text }),
) as [Sentence, Sentence, Sentence, Sentence, Sentence]

export async function ffmpeg(...args: string[]): Promise<void> {
  await execa('ffmpeg', ['-v', 'error', '-y', ...args])
}

/** Writes sentences and pauses (in seconds) one after the other, in the format that the path's extension names. */
export async function recordSpeech(path: string, parts: (Sentence | number)[], ...options: string[]): Promise<string> {
  const inputs = parts.flatMap((part) =>
    typeof part === 'number' ? ['-f', 'lavfi', '-i', `anullsrc=r=16000:cl=mono:d=${part}`] : ['-i', part.path],
  )
  await ffmpeg(...inputs, '-filter_complex', `concat=n=${parts.length}:v=0:a=1`, ...options, path)
  return path
}

function wordsOf(text: string): string[] {
  return (
    text
      .toLowerCase()
      .replaceAll('mr.', 'mister')
      .match(/[a-z']+/g) ?? []
  )
}

/** The share of words that must be changed, added or dropped to turn what was heard into what was said. */
export function wordErrorRate(heard: readonly { text: string }[], said: readonly { text: string }[]): number {
  const wordsIn = (parts: readonly { text: string }[]) => parts.flatMap(({ text }) => wordsOf(text))
  const wanted = wordsIn(said)
  return levenshteinWords(wordsIn(heard), wanted) / wanted.length
}
