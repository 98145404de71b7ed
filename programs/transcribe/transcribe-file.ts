/*
 * Runs one transcription from the asked options to the written result. It settles the time range,
 * starts the decoder threads, loads the model, and lets the transcription deal pieces of audio to
 * the threads while its events go to the output. Threads, model and log forwarding are released
 * whether or not the run succeeds.
 */
import type { Warn } from '../common/number-flags'
import { lengthOf, type Span } from '../common/samples'
import { forwardLibraryLog } from '../whisper/library/log'
import { fitToModel, WhisperModel } from '../whisper/library/model'
import { Audio } from './audio'
import { DecoderThread } from './decoder-thread'
import type { Options } from './options'
import { Output } from './output'
import { planPieces } from './pieces'
import { Transcription } from './transcription'

export async function transcribeFile(asked: Options, warn: Warn): Promise<void> {
  const audio = new Audio(asked.audioPath)
  // A range that begins too late throws here, before there is a thread or a model to release.
  const range = chooseRange(audio, asked.range)
  // One shared integer that each thread receives: storing 1 in it reaches them even in the middle
  // of a decode.
  const abort = new Int32Array(new SharedArrayBuffer(4))
  const stopLog = forwardLibraryLog()
  // The threads start up while the model loads.
  const setup = { audioPath: asked.audioPath, abort }
  const threads = Array.from({ length: asked.processors }, () => new DecoderThread(setup))
  let model: WhisperModel | undefined
  try {
    model = new WhisperModel(asked.model)
    const options = { ...asked, decode: fitToModel(asked.decode, model, warn) }
    const output = new Output(options)
    output.runtimeMeta()
    output.progress(0)
    const transcription = new Transcription(model.pointer, options, {
      onSegment: (segment) => output.segment(segment),
      onLanguage: (language) => output.language(language),
      // 100 % is printed only once the result is written.
      onProgress: (samples) => output.progress(Math.min(samples / lengthOf(range), 0.99)),
    })
    await transcription.run(planPieces(audio, range, options), threads, () => Atomics.store(abort, 0, 1))
    const { mainLanguage } = transcription
    output.writeJson(model, mainLanguage === 'auto' ? undefined : mainLanguage)
    output.progress(1)
  } finally {
    // The threads decode through the model's pointer, so they must be closed before it is freed.
    await Promise.all(threads.map((thread) => thread.close()))
    // Undefined if loading the model threw.
    model?.free()
    stopLog()
  }
}

function chooseRange(audio: Audio, { offset, duration }: Options['range']): Span {
  if (offset >= audio.length) throw new Error('the time range begins after the end of the audio')
  // A duration of 0 means up to the end, and a longer one than remains is cut there.
  return { start: offset, end: duration > 0 ? Math.min(offset + duration, audio.length) : audio.length }
}
