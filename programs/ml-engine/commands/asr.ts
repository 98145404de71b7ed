/*
 * Transcribes one WAV file and writes the text with its times. Speech comes from a voice-activity
 * file or the detector, loses what is too short, is split to fit the recogniser, and is then
 * decoded piece by piece, each sent as a segment if it has text. Options are read before the work
 * is returned, because oneShot reports the unread ones in between; warmUp keeps that order too and
 * runs the recogniser once on a second of silence.
 */
import { joinTexts } from '@shared/utils/join-texts'
import { millisecondsOf, SAMPLE_RATE, samplesIn } from '../../common/samples'
import { openAudio } from '../audio'
import { loadSherpa } from '../native/sherpa'
import { log, send, sendProgress, writeResult } from '../output'
import { loadRecognizer, readRecognizerOptions } from '../recognizer'
import { findSpeech, readSpeechSearch } from '../voice/find-speech'
import { padded, splitLong, withoutNoises } from '../voice/segments'
import type { OneShotCommand } from './one-shot'
import { readVadFile, timesOf } from './vad'

export const recognizeFile: OneShotCommand = (flags) => {
  const input = flags.required('--input')
  const output = flags.required('--output')
  const options = readRecognizerOptions(flags)
  const search = readSpeechSearch(flags)
  const vadFile = flags.text('--vad-file')
  const offset = flags.number('--offset-t') ?? 0
  // Both 0 and no option mean 30 seconds; anything else below one second becomes one second.
  const longestInput = samplesIn(Math.max(1, flags.number('--max-segment-seconds') || 30) * 1000)
  // A quarter at most, so that both paddings leave half of the input for speech: with one second,
  // 300 ms or 4800 samples become 4000, and 8000 remain.
  const padding = Math.min(samplesIn(Math.max(0, flags.number('--vad-padding-ms') ?? 300)), longestInput >> 2)
  const sherpa = loadSherpa(flags)
  if (vadFile) log('INFO', "The speech is taken from --vad-file; the detector's options have no effect here")

  return async () => {
    const audio = openAudio(sherpa, input)
    sendProgress(0, 'loading-model')
    const recognize = await loadRecognizer(sherpa, options)
    const speech = vadFile
      ? readVadFile(vadFile, audio)
      : await findSpeech(sherpa, audio, search, () => sendProgress(0, 'vad'))
    // The padding counts, as it does for whisper: under the presets a lone "yes" is never taken for a noise.
    const utterances = withoutNoises(speech, search.shortest - 2 * padding)
    // Room is left for the padding on both sides, which is added only when the span is read.
    const spans = splitLong(utterances, audio, longestInput - 2 * padding, search.searchWindow)

    sendProgress(0, 'transcribing')
    const segments = []
    for (const [position, span] of spans.entries()) {
      // Compared in milliseconds; a span that crosses the offset is still decoded whole.
      if (timesOf(span).end_ms <= offset) continue
      // Counts the segments sent, not the spans, so a span without text leaves no gap.
      const index: number = segments.length
      const { text, lang } = await recognize(audio.read(padded(spans, position, padding, audio.length)), () =>
        send({ type: 'notice', code: 'relaxed-language-fallback', state: 'retrying', line: index + 1 }),
      )
      if (text) {
        const segment = { ...timesOf(span), text, lang }
        segments.push(segment)
        send({ type: 'segment', index, ...segment })
      }
      sendProgress((position + 1) / spans.length, 'transcribing')
    }
    const text = segments.map((segment) => segment.text).reduce(joinTexts, '')
    writeResult(output, { segments, text, audio: { duration_ms: millisecondsOf(audio.length) } })
  }
}

/** Proves that the model runs, and leaves its files in the system's cache for the next load. */
export const warmUp: OneShotCommand = (flags) => {
  const options = readRecognizerOptions(flags)
  const sherpa = loadSherpa(flags)

  return async () => {
    sendProgress(0, 'loading-model')
    const recognize = await loadRecognizer(sherpa, options)
    sendProgress(0.8, 'first-decode')
    await recognize(new Float32Array(SAMPLE_RATE))
  }
}
