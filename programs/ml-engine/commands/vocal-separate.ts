/*
 * Separates the voice from a mono or stereo recording and writes it as a WAV file of two channels,
 * as long as the input. The recording goes through the model in pieces with some context around
 * them, and only the middle of each result is written, in order. loadSeparator first makes sure
 * that the library finds the metadata it needs, if necessary by adding it to a temporary copy. A
 * failure during separation removes the output.
 */
import { appendFileSync, copyFileSync, mkdtempSync, rmSync, statSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { WavReader, WavWriter } from '../../common/wav'
import { encodeMetadata, readOnnxFile } from '../native/onnx-file'
import { loadSherpa, type Sherpa } from '../native/sherpa'
import { sendProgress } from '../output'
import type { OneShotCommand } from './one-shot'

const PIECE_SECONDS = 20
/** Each piece is separated with this much of its neighbours, which is then cut off, so that no seam is heard. */
const CONTEXT_SECONDS = 1
/** The Fourier length that published vocal models pair with their number of frequency bins. */
const FFT_LENGTHS: Record<number, number> = { 2048: 6144, 3072: 7680 }

export const separateVocals: OneShotCommand = (flags) => {
  const input = flags.required('--input')
  const output = flags.required('--output')
  const model = flags.required('--model-path')
  const sherpa = loadSherpa(flags)

  return async () => {
    const wav = new WavReader(input)
    sendProgress(0, 'loading-model')
    const separator = loadSeparator(sherpa, model)
    const sampleRate = sherpa.offlineSourceSeparationGetOutputSampleRate(separator)
    if (wav.sampleRate !== sampleRate || wav.channels > 2) {
      throw new Error(`Vocal separation needs one or two channels at ${sampleRate} Hz`)
    }

    const writer = new WavWriter(output, { sampleRate, channels: 2, frames: wav.frames })
    const context = CONTEXT_SECONDS * sampleRate
    try {
      for (let start = 0; start < wav.frames; start += PIECE_SECONDS * sampleRate) {
        const length = Math.min(PIECE_SECONDS * sampleRate, wav.frames - start)
        // The first piece has nothing before it. The second, at 20 seconds, is read from 19 and
        // spans 22, of which the first second is skipped in the result.
        const lead = Math.min(start, context)
        const samples = wav.readChannels(start - lead, lead + length + context)
        const request = { samples, sampleRate, enableExternalBuffer: false } as const
        // The first stem is taken as the voice, and a missing one counts as having no channels.
        // Two are needed, because the writer was opened for two.
        const [voice = []] = sherpa.offlineSourceSeparationProcess(separator, request).stems
        if (voice.length !== 2) throw new Error('The separation model gave no voice')
        writer.write(voice.map((channel) => fitted(channel.subarray(lead, lead + length), length)))
        sendProgress((start + length) / wav.frames, 'separating')
        // Separation blocks the thread, so this turn lets the abort line that oneShot listens for
        // be heard between pieces.
        await nextTurn()
      }
      writer.close()
    } catch (error) {
      writer.close()
      rmSync(output, { force: true })
      throw error
    }
  }
}

/** The inverse transform may end a few samples early; the voice must stay as long as the input. */
function fitted(samples: Float32Array, length: number): Float32Array {
  const whole = new Float32Array(length)
  whole.set(samples)
  return whole
}

function loadSeparator(sherpa: Sherpa, path: string) {
  if (statSync(path, { throwIfNoEntry: false })?.isDirectory()) {
    throw new Error(`Core ML packages cannot be run; the separation model must be an ONNX file: ${path}`)
  }
  const create = (model: string) =>
    sherpa.createOfflineSourceSeparation({ model: { uvr: { model }, numThreads: Math.min(4, availableParallelism()) } })
  const { metadata, inputShape } = readOnnxFile(path)
  if (metadata.has('n_fft')) return create(path)

  // An MDX-Net file as its trainers publish it lacks the metadata that the library insists on.
  const [, channels, bins = 0, frames = 0] = inputShape()
  const fftLength = FFT_LENGTHS[bins]
  // Missing dimensions have become 0, so a shape that is too short fails here and not inside the
  // library.
  if (channels !== 4 || !fftLength || !frames) throw new Error(`Not an MDX-Net model: ${path}`)
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-separation-'))
  try {
    const copy = join(folder, 'model.onnx')
    copyFileSync(path, copy)
    const model = { model_type: 'UVR', stems: 2, sample_rate: 44_100, dim_c: channels, dim_f: bins, dim_t: frames }
    const transform = { n_fft: fftLength, win_length: fftLength, hop_length: 1024, center: 1, window_type: 'hann' }
    // An ONNX file is one protobuf message, whose repeated fields may follow at the end, so the
    // entries can be added without rewriting the model.
    appendFileSync(copy, encodeMetadata({ ...model, ...transform }))
    return create(copy)
  } finally {
    // Reached once create has returned or thrown, so the copy lasts only as long as the load.
    rmSync(folder, { recursive: true, force: true })
  }
}
