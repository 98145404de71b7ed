/*
 * Builds the command line of a streaming engine, spawns it, filters its standard error into the
 * log and describes the messages it writes. The checks for the binary and the shared library come
 * before the spawn, so a missing one throws and leaves no process behind. The handshake is written
 * before the process is returned, which puts it ahead of the caller's control and audio packets.
 * The startup limit is only worked out here; the caller has to enforce it.
 */
import { existsSync } from 'node:fs'
import { OBS_LOGGER } from '@main/core/logger'
import { type EngineProcess, readLogLines, spawnEngine, toArguments } from '../engine-process'
import { findSherpaCApiLibPath, getBinPath } from '../runtime'
import { createHandshakePacket } from './handshake'
import type { StreamBridgeStartOptions } from './stream-options'

const DEFAULT_STREAM_BRIDGE_STARTUP_TIMEOUT_MS = 30_000
const FLUIDAUDIO_STREAM_BRIDGE_STARTUP_TIMEOUT_MS = 90_000

/** What every healthy session says. */
const SUPPRESSED_ML_ENGINE_INFO_PATTERNS = [
  /handshake verified/i,
  /Realtime ASR backend resolved:/i,
  /Loading sherpa-onnx library:/i,
  /创建 recognizer:/i,
  /Offline recognizer created successfully/i,
  /Loading Silero VAD model:/i,
  /asr-realtime ready/i,
  /Received reset command/i,
  /Received quit command, exiting/i,
]

/** The lines of a streaming engine. */
export type StreamMessage =
  | { type: 'stage'; stage: string }
  | { type: 'ready'; provider: string; load_ms: number }
  | { type: 'preview' | 'commit_done'; text?: string }
  | { type: 'commit'; text?: string; start_sec: number; end_sec: number }
  | {
      /**
       * Field names are spelled as the engine sends them. The bridge renames them for its
       * listeners.
       */
      type: 'overload_warning'
      backlog_sec: number
      threshold_sec: number
      max_backlog_sec: number
      dropped_audio: boolean
    }
  | { type: 'decode_trace'; phase: string; mode: string; buffer_ms: number; reason: string }
  | { type: 'flushed' | 'reset_done' }
  | { type: 'error'; message: string }

/** These back ends compile their model at the first start. */
const mayResolveToFluidAudioBackend = (backend = 'auto') =>
  ['fluidaudio', 'fluid-audio', 'coreml'].includes(backend.toLowerCase())

/**
 * Upper and lower case count as the same, so `CoreML` gets 90 s. A missing back end counts as
 * `auto` and gets 30 s.
 */
export const startupTimeoutMs = ({ backend }: StreamBridgeStartOptions) =>
  mayResolveToFluidAudioBackend(backend)
    ? FLUIDAUDIO_STREAM_BRIDGE_STARTUP_TIMEOUT_MS
    : DEFAULT_STREAM_BRIDGE_STARTUP_TIMEOUT_MS

export function requireSessionEngine(): void {
  if (!existsSync(getBinPath())) throw new Error(`ml-engine 二进制未找到: ${getBinPath()}`)
}

/** Starts a streaming engine, logs its standard error and sends the handshake. */
export function spawnStreamProcess(options: StreamBridgeStartOptions): EngineProcess {
  const { subcommand, modelArch, modelDir, backend } = options
  requireSessionEngine()
  // Three results: false when this back end needs no library, a path when one was found, undefined
  // when not. The check below therefore compares with undefined, as a test for any falsy value
  // would also refuse the first case.
  const library = backend !== 'fluidaudio' && findSherpaCApiLibPath()
  if (library === undefined) throw new Error('sherpa-onnx 共享库未找到')
  // The subcommand has to stay in front; the named arguments follow it, and the extra ones come
  // last.
  const args = [
    subcommand,
    ...toArguments({
      'model-arch': modelArch,
      'model-dir': modelDir,
      backend,
      'sherpa-lib-path': library,
      language: options.language,
      provider: options.provider,
      'num-threads': options.numThreads,
    }),
    ...toArguments(options.extraArgs ?? {}),
  ]
  OBS_LOGGER.info({
    event: 'ml-engine-stream-bridge.start',
    message: `Starting ml-engine ${subcommand}`,
    context: { binPath: getBinPath(), modelArch, modelDir, args: args.join(' '), timeoutMs: startupTimeoutMs(options) },
  })

  const child = spawnEngine(args)
  readLogLines(child.stderr, (level, line) => {
    // Only info lines are held back. A warning or an error is logged even if its text matches one
    // of the patterns.
    if (level === 'info' && SUPPRESSED_ML_ENGINE_INFO_PATTERNS.some((pattern) => pattern.test(line))) return
    OBS_LOGGER[level]({ event: 'ml-engine-stream-bridge.stderr', context: { level }, extra: { line } })
  })
  child.stdin.write(createHandshakePacket())
  return child
}
