import { existsSync } from 'node:fs'
import { readFile, readlink } from 'node:fs/promises'
import type { Readable } from 'node:stream'
import { Command } from '@main/core/command'
import { CONFIG } from '@main/core/config'
import { isProcessAlive, listProcessIds, sendSignal } from '@main/core/processes'
import { DownloadCancelledError } from '@main/network/download-rules'

/** Marks the downloader and all that it starts, so that the next start can find what a crash left running. */
const OWNER_VARIABLE = 'QM_DOWNLOADER_OWNER'
const SETPRIV = '/usr/bin/setpriv'
/** Its own release is an archive that unpacks itself, and wants a moment to clean up. */
const KILL_AFTER_MS = 1000
/** How often a run is looked at before its time is up. */
const LOOKS = 10

const UTF8_ON_WINDOWS = { PYTHONUTF8: '1', PYTHONIOENCODING: 'utf-8', LANG: 'C.UTF-8', LC_ALL: 'C.UTF-8' }

export interface DownloaderCall {
  args: readonly string[]
  /** Links to be read from the input: every account of the computer can read a command line. */
  input?: string
  signal: AbortSignal
  /** For the whole run or, with `measure`, for a standstill of what that answers. */
  timeoutSeconds: number
  measure?(): Promise<number>
  cwd?: string
  /** Each call brings one or more whole lines, of either stream. */
  onOutput?(lines: string): void
}

export interface DownloaderEnd {
  exitCode?: number
  hasTimedOut: boolean
  stdout: string
  stderr: string
}

/** Answers once the downloader and all that it started have gone; when `signal` broke them off, by failing. */
export async function runDownloader(call: DownloaderCall): Promise<DownloaderEnd> {
  const { args, input, signal, cwd, onOutput } = call
  const run = await Command.shared.getProcessRunner('YT_DLP', { ignoreOutput: true, ignoreErrorFn: () => true })
  if (signal.aborted) throw new DownloadCancelledError()
  const [program = '', ...guard] = [...guardedBy(), CONFIG.libs.ytdlBin]
  const child = run(program, [...guard, ...args], {
    cwd,
    ...(input === undefined ? { stdin: 'ignore' } : { input }),
    encoding: 'buffer',
    reject: false,
    // A process group of its own, since it starts ffmpeg for some streams.
    detached: !CONFIG.isWindows,
    env: { [OWNER_VARIABLE]: String(process.pid), ...(CONFIG.isWindows && UTF8_ON_WINDOWS) },
  })
  if (onOutput) for (const stream of [child.stdout, child.stderr]) readWholeLines(stream, onOutput)

  let hasTimedOut = false
  const stop = () => void endWithAllItStarted(child.pid)
  const stopWatching = watchForStandstill(call, () => {
    hasTimedOut = true
    stop()
  })
  signal.addEventListener('abort', stop, { once: true })
  const ended = await child
  stopWatching()
  signal.removeEventListener('abort', stop)

  if (signal.aborted) throw new DownloadCancelledError()
  if (child.pid === undefined) throw ended.cause ?? ended
  return { exitCode: ended.exitCode, hasTimedOut, stdout: decode(ended.stdout), stderr: decode(ended.stderr) }
}

/** Counts its looks, not the time: a computer that slept has not stood still. */
function watchForStandstill({ timeoutSeconds, measure }: DownloaderCall, onStandstill: () => void): () => void {
  let measured = 0
  let idleLooks = 0
  const timer = setInterval(
    async () => {
      const before = measured
      measured = (await measure?.().catch(() => before)) ?? 0
      idleLooks = measured === before ? idleLooks + 1 : 0
      if (idleLooks === LOOKS) onStandstill()
    },
    (timeoutSeconds * 1000) / LOOKS,
  )
  return () => clearInterval(timer)
}

/** Linux can be told to end a program with us, however we end. */
function guardedBy(): string[] {
  return CONFIG.isLinux && existsSync(SETPRIV) ? [SETPRIV, '--pdeathsig', 'KILL'] : []
}

async function endWithAllItStarted(pid: number | undefined): Promise<void> {
  if (pid === undefined) return
  if (CONFIG.isWindows) {
    const run = await Command.shared.getProcessRunner('YT_DLP_STOP', { ignoreError: true })
    await run('taskkill', ['/pid', String(pid), '/t', '/f'], { reject: false })
    return
  }
  sendSignal(-pid, 'SIGTERM')
  // An ffmpeg in the group does not listen to the first signal.
  setTimeout(() => sendSignal(-pid, 'SIGKILL'), KILL_AFTER_MS)
}

function readWholeLines(stream: Readable, onLines: (lines: string) => void): void {
  let open = ''
  stream.on('data', (chunk: Buffer) => {
    const text = open + chunk.toString()
    const whole = Math.max(text.lastIndexOf('\n'), text.lastIndexOf('\r')) + 1
    open = text.slice(whole)
    if (whole > 0) onLines(text.slice(0, whole))
  })
}

/** On a Chinese Windows, parts of the output come in that system's own encoding. */
function decode(bytes: Uint8Array): string {
  const text = new TextDecoder().decode(bytes)
  return text.includes('\uFFFD') ? new TextDecoder('gbk').decode(bytes) : text
}

/** A container counts its processes by itself. */
const readCount = (pid: number | 'self') => readlink(`/proc/${pid}/ns/pid`).catch(() => '')

/** Ends what a killed run of the application has left behind. Only Linux tells us whose it was. */
export async function sweepDownloaders(): Promise<void> {
  const ownCount = await readCount('self')
  for (const pid of await listProcessIds()) {
    const environment = await readFile(`/proc/${pid}/environ`, 'utf8').catch(() => '')
    const owner = new RegExp(`(?:^|\\0)${OWNER_VARIABLE}=(\\d+)\\0`).exec(environment)?.[1]
    if (!owner || isProcessAlive(Number(owner)) || (await readCount(pid)) !== ownCount) continue
    sendSignal(pid, 'SIGKILL')
  }
}
