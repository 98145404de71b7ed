/*
 * Finds the speech in a WAV file and writes its times in milliseconds, and reads such a list back
 * for recognition. Inside the program spans are counted in samples; timesOf and samplesIn convert
 * at the edges.
 */
import { readFileSync } from 'node:fs'
import { tryGetErrorMessage } from '@shared/log/errors'
import { millisecondsOf, type Span, samplesIn } from '../../common/samples'
import { type Audio, openAudio } from '../audio'
import { loadSherpa } from '../native/sherpa'
import { sendProgress, writeResult } from '../output'
import { findSpeech, readSpeechSearch } from '../voice/find-speech'
import type { OneShotCommand } from './one-shot'

export const timesOf = ({ start, end }: Span) => ({ start_ms: millisecondsOf(start), end_ms: millisecondsOf(end) })

export const detectVoice: OneShotCommand = (flags) => {
  const input = flags.required('--input')
  const output = flags.required('--output')
  const search = readSpeechSearch(flags)
  const sherpa = loadSherpa(flags)

  return async () => {
    const spans = await findSpeech(sherpa, openAudio(sherpa, input), search, (value) => sendProgress(value, 'vad'))
    writeResult(output, { segments: spans.map(timesOf) })
  }
}

export function readVadFile(path: string, audio: Audio): Span[] {
  try {
    const { segments } = JSON.parse(readFileSync(path, 'utf8')) as { segments: ReturnType<typeof timesOf>[] }
    const spans = segments.map((times) => ({ start: samplesIn(times.start_ms), end: samplesIn(times.end_ms) }))
    // Comparing this way round also rejects times that are NaN, since these comparisons with NaN
    // are false.
    if (!spans.every(({ start, end }) => start >= 0 && end >= start)) throw new Error('a segment has no valid times')
    // In a recording of 160000 samples, 150000 to 170000 ends at 160000, while 165000 to 170000
    // would end before it starts and is left out.
    return spans.map(({ start, end }) => ({ start, end: Math.min(end, audio.length) })).filter((s) => s.end > s.start)
  } catch (error) {
    throw new Error(`The voice-activity file ${path} cannot be read: ${tryGetErrorMessage(error)}`)
  }
}
