/*
 * Types the calls that the engine makes into sherpa-onnx, chooses the folder from which the addon
 * is loaded, and has the memory of used streams collected. The create functions answer opaque
 * handles, which callers pass back to the addon with each later call. A recognizer serves many
 * streams, while a stream carries the audio of one recognition. The count of streams is shared by
 * the whole process.
 */
import { existsSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import type { Flags } from '../../common/flags'
import { log } from '../output'
import { installedPath, loadAddon } from './install'

/**
 * The kind tells the handles apart for the type checker, so that a stream cannot be passed where a
 * recognizer belongs. No code here reads it at run time.
 */
type Handle<Kind extends string> = { readonly kind: Kind }
type Offline = Handle<'offline recognizer'>
type OfflineStream = Handle<'offline stream'>
type Online = Handle<'online recognizer'>
type OnlineStream = Handle<'online stream'>
type Vad = Handle<'voice detector'>

interface Waveform {
  samples: Float32Array
  sampleRate: number
}

/**
 * The part of sherpa-onnx's Node addon that we call; its package has no types.
 * We load the addon ourselves because the package's wrapper cannot be told in which folder it lies.
 */
export interface Sherpa {
  createOfflineRecognizerAsync(config: object): Promise<Offline>
  createOfflineStream(recognizer: Offline): OfflineStream
  offlineStreamSetOption(stream: OfflineStream, key: string, value: string): void
  acceptWaveformOffline(stream: OfflineStream, waveform: Waveform): void
  decodeOfflineStreamAsync(recognizer: Offline, stream: OfflineStream): Promise<string>

  createOnlineRecognizer(config: object): Online
  createOnlineStream(recognizer: Online): OnlineStream
  acceptWaveformOnline(stream: OnlineStream, waveform: Waveform): void
  inputFinished(stream: OnlineStream): void
  isOnlineStreamReady(recognizer: Online, stream: OnlineStream): boolean
  decodeOnlineStream(recognizer: Online, stream: OnlineStream): void
  getOnlineStreamResultAsJson(recognizer: Online, stream: OnlineStream): string

  createVoiceActivityDetector(config: object, bufferSeconds: number): Vad
  voiceActivityDetectorAcceptWaveform(vad: Vad, samples: Float32Array): void
  voiceActivityDetectorIsDetected(vad: Vad): boolean
  voiceActivityDetectorIsEmpty(vad: Vad): boolean
  /**
   * Front only looks at the oldest stretch of speech; Pop removes it. A loop that waits for
   * IsEmpty therefore has to call both.
   */
  voiceActivityDetectorFront(vad: Vad, external: false): { start: number; samples: Float32Array }
  voiceActivityDetectorPop(vad: Vad): void
  voiceActivityDetectorFlush(vad: Vad): void
  voiceActivityDetectorReset(vad: Vad): void

  createOfflineSpeakerDiarization(config: object): Handle<'diarizer'>
  offlineSpeakerDiarizationProcessAsync(
    diarizer: Handle<'diarizer'>,
    samples: Float32Array,
    onProgress: (done: number, total: number) => void,
  ): Promise<{ start: number; end: number; speaker: number }[]>

  createOfflineSourceSeparation(config: object): Handle<'separator'>
  offlineSourceSeparationGetOutputSampleRate(separator: Handle<'separator'>): number
  offlineSourceSeparationProcess(
    separator: Handle<'separator'>,
    request: { samples: Float32Array[]; sampleRate: number; enableExternalBuffer: false },
  ): { stems: Float32Array[][] }

  createLinearResampler(from: number, to: number): Handle<'resampler'>
  resampleLinear(resampler: Handle<'resampler'>, samples: Float32Array, flush: 0 | 1): Float32Array
}

const ADDON = 'sherpa-onnx.node'

/** The addon links to the C library beside it, so choosing a library means choosing a folder. */
export function loadSherpa(flags: Flags): Sherpa {
  // The flag names the library file, so its folder is taken: "/opt/s/lib.so" gives "/opt/s". The
  // flag goes before the environment variable, and a variable that is unset or blank gives way to
  // the installed folder.
  const library = flags.text('--sherpa-lib-path')
  const installed = installedPath('sherpa-onnx-capi')
  const wished = resolve(library ? dirname(library) : process.env.QM_SHERPA_RUNTIME_DIR?.trim() || installed)
  // Only the presence of the addon decides. If it is there but fails to load, the error goes to
  // the caller and the installed runtime is not tried.
  if (existsSync(join(wished, ADDON))) return loadAddon(join(wished, ADDON))
  log('WARN', `${wished} holds no ${ADDON}; using the installed runtime`)
  return loadAddon(join(installed, ADDON))
}

const STREAMS_BETWEEN_COLLECTIONS = 20
let streams = 0

/** A stream's native memory is freed only with its handle, which is too small ever to prompt a collection. */
export function releaseStreams(): void {
  // Counts first and tests after, so calls 1 to 19 return at once and call 20 collects.
  if (++streams % STREAMS_BETWEEN_COLLECTIONS !== 0) return
  // V8 gives a `gc` function only to contexts made after this flag is set. The running context has
  // none, so a new one is made to fetch it.
  setFlagsFromString('--expose-gc')
  runInNewContext('gc')()
}
