import { Command, type RunnerOptions } from '@main/core/command'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import type { ExecaError, ResultPromise } from 'execa'
import { FFMPEG_IGNORE_LOG, WHISPER_REALTIME_FFMPEG } from './presets'

/** What a decoder says when its input is cut off at a stop. */
export const STOP_TRANSIENT_ERROR_PATTERNS = [
  /File ended prematurely/i,
  /Command failed with exit code 255/i,
  /\[matroska,webm/i,
]

/** Live recordings always cause these; they are no errors. @public */
export const IGNORE_ERROR_LOGS = [
  'Application provided invalid, non monotonically increasing dts to muxer in stream',
  'Found unknown-length element with ID',
]

const LOW_LATENCY = ['-flags', 'low_delay', '-fflags', 'nobuffer', '-probesize', '4096']
// As text, the samples would be searched for lines.
const STREAM_OPTIONS = { buffer: false, stdio: 'pipe', encoding: 'buffer' } as const

/** Compressed audio goes into its standard input; 16 kHz mono 16-bit samples come out of its standard output. */
export type StreamDecoder = ResultPromise<typeof STREAM_OPTIONS>

/** Answers a starter rather than the child: the child is a promise of its own end, and would be waited for. */
export async function startStreamFfmpeg(sourceFormat: string, options?: RunnerOptions): Promise<() => StreamDecoder> {
  const run = await Command.shared.getProcessRunner('FFMPEG-STREAM', { ignoreOutput: true, ...options })
  const input = ['-f', sourceFormat, '-i', 'pipe:0', ...LOW_LATENCY, '-vn']
  const args = [...input, ...FFMPEG_IGNORE_LOG, ...WHISPER_REALTIME_FFMPEG, '-f', 's16le', 'pipe:1']
  return () => run(CONFIG.libs.ffmpegBin, args, STREAM_OPTIONS)
}

/** Logs the decoder's failure, so that it never goes unhandled. Acting on it is up to the owner. */
export function catchFfmpeg(
  child: Promise<unknown>,
  logName: string,
  shouldIgnore?: (error: ExecaError) => boolean,
): void {
  child.catch((error: ExecaError) => {
    const { shortMessage, message, code, cwd, isTerminated, command, durationMs, failed, signal } = error
    const summary = { code, cwd, isTerminated, command, durationMs, failed, signal }
    const extra = { message: shortMessage ?? message, ...summary, signalDescription: error.signalDescription }
    const record = { event: 'ffmpeg.process', context: { logName }, extra }
    if (isTerminated) OBS_LOGGER.info({ ...record, message: 'FFmpeg terminated' })
    else if (shouldIgnore?.(error)) OBS_LOGGER.info({ ...record, message: 'FFmpeg error ignored' })
    else OBS_LOGGER.error({ ...record, message: 'FFmpeg failed' })
  })
}

export function isStopTransientError(error?: unknown): boolean {
  const text = error instanceof Error ? error.message : String(error ?? '')
  return STOP_TRANSIENT_ERROR_PATTERNS.some((pattern) => pattern.test(text))
}
