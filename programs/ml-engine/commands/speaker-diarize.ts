import { samplesIn } from '../../common/samples'
import { openAudio } from '../audio'
import { readOnnxFile } from '../native/onnx-file'
import { loadSherpa } from '../native/sherpa'
import { sendProgress, writeResult } from '../output'
import type { OneShotCommand } from './one-shot'

const READ_AT_ONCE = samplesIn(60_000)

interface Turn {
  /** Seconds. */
  start: number
  end: number
  speaker: number
}

export const diarize: OneShotCommand = (flags) => {
  const input = flags.required('--input')
  const output = flags.required('--output')
  const segmentation = flags.required('--segmentation-model-path')
  const embedding = flags.required('--embedding-model-path')
  const numThreads = Math.max(1, Math.round(flags.number('--num-threads') ?? 1))
  const numClusters = flags.number('--num-speakers') || -1
  // With a fixed number of speakers there is nothing for a threshold to decide.
  const threshold = (numClusters < 0 ? flags.number('--threshold') : undefined) ?? 0.5
  const sherpa = loadSherpa(flags)

  return async () => {
    const audio = openAudio(sherpa, input)
    sendProgress(0, 'loading-model')
    readOnnxFile(segmentation)
    readOnnxFile(embedding)
    const diarizer = sherpa.createOfflineSpeakerDiarization({
      segmentation: { pyannote: { model: segmentation }, numThreads },
      embedding: { model: embedding, numThreads },
      clustering: { numClusters, threshold },
      minDurationOn: 0.3,
      minDurationOff: 0.5,
    })

    // Voices are compared across the whole recording, so the library needs all of it at once.
    const samples = new Float32Array(audio.length)
    for (let start = 0; start < audio.length; start += READ_AT_ONCE) {
      samples.set(audio.read({ start, end: Math.min(start + READ_AT_ONCE, audio.length) }), start)
    }
    const onProgress = (done: number, total: number) => sendProgress(done / total, 'diarizing')
    const turns = samples.length
      ? await sherpa.offlineSpeakerDiarizationProcessAsync(diarizer, samples, onProgress)
      : []
    // The library reports from another thread, and its result can overtake the last report.
    sendProgress(1, 'diarizing')
    writeResult(output, describe(turns))
  }
}

/** Speakers are numbered in the order in which they first speak. */
function describe(turns: Turn[]) {
  const voices = [...new Set(turns.map((turn) => turn.speaker))]
  const idOf = (voice: number) => `speaker_${String(voices.indexOf(voice)).padStart(2, '0')}`
  return {
    speakers: voices.map((voice, index) => ({ id: idOf(voice), label: `Speaker ${index + 1}` })),
    turns: turns.map((turn) => ({
      speaker: idOf(turn.speaker),
      start_ms: Math.round(turn.start * 1000),
      end_ms: Math.round(turn.end * 1000),
      confidence: confidenceOf(turn, turns),
    })),
    meta: { speaker_count: voices.length },
  }
}

/** The models give no confidence; ours is the share of the turn in which nobody else speaks. */
function confidenceOf(turn: Turn, turns: Turn[]): number {
  const shared = turns
    .filter((other) => other.speaker !== turn.speaker)
    .reduce((sum, other) => sum + Math.max(0, Math.min(turn.end, other.end) - Math.max(turn.start, other.start)), 0)
  return Math.round(Math.max(0, 1 - shared / (turn.end - turn.start)) * 100) / 100
}
