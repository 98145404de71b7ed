import { isAbsolute } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { Command } from '@main/core/command'
import { CONFIG } from '@main/core/config'
import { sha256OfFile } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { ManualStop, throwIfStopped } from '@main/core/manual-stop'
import { ownWords } from '@main/core/own-words'
import { tellsOfFullDisk } from '@shared/log/errors'
import { mediaInput } from './media-input'

/** ffmpeg catches a request to end, and then leaves with this code. */
const EXIT_ON_REQUEST = 255
/** Since version 6.1 this failure ends with the same code. macOS gives it for every folder that it shields. */
const NOT_PERMITTED = 'Operation not permitted'
/** Version 5.1 calls it a success when only the end of a file found no room, though none can play an MP4 without it. */
const UNFINISHED = /^Error (writing trailer|closing file)/m
/** It ends where it can't read on, as on a card that is pulled out, and calls that a success. Here it tells why. */
const STOPPED_READING = /^: (?!Invalid data)|Error during demuxing: (?!Invalid data)/m
const STOP_SIGNALS = ['SIGTERM', 'SIGINT', 'SIGKILL']

export interface FfmpegResult {
  exitCode?: number
  failed: boolean
  isTerminated: boolean
  stderr: string
  /** Standard output and standard error, interleaved. */
  all: string
}

/** What the process runner tells of a run that has ended. */
type Ended = FfmpegResult & { signal?: string; shortMessage?: string }

/** Fails with "manual-stop" when anybody ended the run, else with what ffmpeg said. */
export async function execFfmpeg(
  args: readonly string[],
  { signal }: { signal?: AbortSignal } = {},
): Promise<FfmpegResult> {
  const run = await Command.shared.getProcessRunner('FFMPEG')
  return untilRead(args, async () => {
    throwIfStopped(signal)
    const child = run(CONFIG.libs.ffmpegBin, args, { all: true, reject: false, stdin: 'ignore' })
    const release = stopWith(signal, child)
    return judge(await child.finally(release), args, signal)
  })
}

/** Has one run read what another one writes to "pipe:1": no copy in between lies on the disk. */
export async function pipeFfmpeg(from: readonly string[], to: readonly string[], signal?: AbortSignal): Promise<void> {
  await untilRead(from, () => pipeOnce(from, to, signal))
}

async function pipeOnce(from: readonly string[], to: readonly string[], signal?: AbortSignal) {
  const run = await Command.shared.getProcessRunner('FFMPEG')
  throwIfStopped(signal)
  // As text, an hour of samples would be searched for lines.
  const options = { reject: false, encoding: 'buffer', buffer: { stdout: false } } as const
  const first = run(CONFIG.libs.ffmpegBin, from, { ...options, stdin: 'ignore' })
  const second = run(CONFIG.libs.ffmpegBin, to, { ...options, stdin: 'pipe' })
  const release = stopWith(signal, first, second)
  const end = async (child: typeof first | typeof second, args: readonly string[]) => {
    const { stderr: bytes, ...rest } = await child
    const stderr = Buffer.from(bytes).toString()
    return () => judge({ ...rest, stderr, all: stderr }, args, signal)
  }
  const isRead = pipeline(first.stdout, second.stdin).then(
    () => true,
    () => false,
  )
  const judges = await Promise.all([end(first, from), end(second, to)])
  release()
  // A pipe breaks when the second run ends early. Then that one tells why, and the first one only of the pipe.
  if (!(await isRead)) judges.reverse()
  return { stderr: judges.map((judgeRun) => judgeRun().stderr).join('\n') }
}

/**
 * Fails for a file that can't be read to its end. One that can be read by now gets another run. That one also counts with
 * the same complaint, if its file is still there: of some formats, ffmpeg complains also where a file was cut off.
 */
async function untilRead<Said extends { stderr: string }>(args: readonly string[], run: () => Promise<Said>) {
  for (let isAgain = false; ; isAgain = true) {
    const result = await run()
    if (!STOPPED_READING.test(ownWords(result.stderr, args))) return result
    for (const [index, path] of args.entries())
      if (args[index - 1] === '-i' && isAbsolute(path)) await sha256OfFile(path)
    if (isAgain) return result
  }
}

function stopWith(signal: AbortSignal | undefined, ...children: { kill(signal: 'SIGTERM'): boolean }[]): () => void {
  const stop = () => children.forEach((child) => void child.kill('SIGTERM'))
  signal?.addEventListener('abort', stop, { once: true })
  return () => signal?.removeEventListener('abort', stop)
}

function judge(ended: Ended, args: readonly string[], signal?: AbortSignal): FfmpegResult {
  const { exitCode, failed, isTerminated, stderr, all } = ended
  const result = { exitCode, failed, isTerminated, stderr, all }
  const wasAskedToEnd = exitCode === EXIT_ON_REQUEST && !stderr.includes(NOT_PERMITTED)
  if (signal?.aborted || wasAskedToEnd || STOP_SIGNALS.includes(ended.signal ?? '')) throw new ManualStop()
  const said = ownWords(stderr, args)
  if (!failed && !UNFINISHED.test(said)) return result
  OBS_LOGGER.error({ event: 'ffmpeg.exec', message: 'FFmpeg command failed', context: { args }, extra: result })
  const failure = new Error(stderr || ended.shortMessage)
  throw tellsOfFullDisk(said) ? Object.assign(failure, { code: 'ENOSPC' }) : failure
}

/** A name or a tag may hold a break that only some programs take for one, and then a line that looks like ffmpeg's own. */
const FOREIGN_LINE_BREAKS = /\r(?!\n)|[\u2028\u2029]/g

/** What ffmpeg says about a file, without its name. It always ends with an error here, since no output is named. */
export async function describeFile(
  path: string,
  logPrefix: string,
  signal?: AbortSignal,
  looksFar = false,
): Promise<string> {
  const run = await Command.shared.getProcessRunner(logPrefix, { ignoreError: true })
  // A probe writes nothing, so it need not end gracefully. It may be stuck on a drive that no longer answers.
  const options = { all: true, reject: false, stdin: 'ignore', cancelSignal: signal, killSignal: 'SIGKILL' } as const
  const { all } = await run(CONFIG.libs.ffmpegBin, mediaInput(path, looksFar), options)
  throwIfStopped(signal)
  const linesOfName = path.split('\n').length
  const name = new RegExp(`(?<=^Input #0, [^']+')(?:[^\\n]*\\n){${linesOfName}}`, 'm')
  return (all ?? '').replace(FOREIGN_LINE_BREAKS, ' ').replace(name, '\n')
}
