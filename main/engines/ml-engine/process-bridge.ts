import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { throwIfStopped } from '@main/core/manual-stop'
import { EngineFailure, faultIn } from '../failure-key'
import { followKills } from '../memory-kills'
import {
  collectText,
  type EngineProcess,
  hasExited,
  readLogLines,
  readMessages,
  type StderrLevel,
  spawnEngine,
  waitForExit,
} from './engine-process'
import { findSherpaCApiLibPath, getBinPath } from './runtime'

const KILL_AFTER_MS = 5000
const STDERR_EXCERPT_LENGTH = 500

export function requireEngine(): void {
  if (!existsSync(getBinPath())) throw new Error(`ml-engine binary not found: ${getBinPath()}`)
}

export interface RunControl {
  signal?: AbortSignal
  /** A fraction from 0 to 1. */
  onProgress?: (value: number, stage?: string) => void
}

interface OneShotMessage {
  type: string
  value?: number
  stage?: string
  message?: string
}

interface OneShotRun extends RunControl {
  args: string[]
  /** For an error line that brings no message. */
  failureText: string
  /** How the failure of a bad exit names the engine. */
  exitName?: string
  onMessage?: (message: { type: string }) => void
  onLogLine?: (level: StderrLevel, line: string) => void
}

/** The base of the runs that start the engine for one job. No child outlives its run. */
export class MlEngineProcessBridge {
  private process: EngineProcess | undefined

  isBinAvailable(): boolean {
    return existsSync(getBinPath())
  }

  isSherpaLibAvailable(): boolean {
    return this.getSherpaLibPath() !== undefined
  }

  getSherpaLibPath(): string | undefined {
    return findSherpaCApiLibPath()
  }

  /** Ends the child that was started last. */
  async stop(): Promise<void> {
    const child = this.process
    this.process = undefined
    if (child) await this.requestAbort(child)
  }

  protected checkCanStart(signal?: AbortSignal): void {
    throwIfStopped(signal)
    requireEngine()
  }

  protected requireSherpaLibrary(): string {
    const library = this.getSherpaLibPath()
    if (!library) throw new Error('sherpa-onnx shared library not found')
    return library
  }

  /** Settles only when the child has gone. After an abort it fails as a stop, whatever the child reported. */
  protected async runOnce(run: OneShotRun): Promise<void> {
    const child = spawnEngine(run.args)
    this.process = child
    const onAbort = () => void this.requestAbort(child)
    run.signal?.addEventListener('abort', onAbort, { once: true })

    const failure = await outcomeOf(child, run)
    run.signal?.removeEventListener('abort', onAbort)
    if (this.process === child) this.process = undefined
    await this.terminateProcess(child)
    throwIfStopped(run.signal)
    if (failure) throw failure
  }

  protected async readResult<Result>(path: string, name: string): Promise<Result> {
    try {
      return JSON.parse(await readFile(path, 'utf8'))
    } catch (error) {
      throw new Error(`Failed to read ${name} output: ${error}`)
    }
  }

  /** Completes when the child has gone. */
  private requestAbort(child: EngineProcess): Promise<void> {
    if (!hasExited(child)) child.stdin.write('{"type":"abort"}\n')
    return this.terminateProcess(child)
  }

  private terminateProcess(child: EngineProcess): Promise<void> {
    if (!hasExited(child)) child.kill('SIGTERM')
    return waitForExit(child, KILL_AFTER_MS)
  }
}

/** The failure that ended the run, or nothing for success. */
function outcomeOf(child: EngineProcess, run: OneShotRun): Promise<Error | undefined> {
  const stderr = collectText(child.stderr)
  const nameSignal = followKills()
  const failure = (message: string) => new EngineFailure(message, faultIn(message, stderr(), run.args))
  if (run.onLogLine) readLogLines(child.stderr, run.onLogLine)

  return new Promise((resolve) => {
    let isSettled = false
    const settle = (failure?: Error) => {
      isSettled = true
      resolve(failure)
    }
    readMessages<OneShotMessage>(child.stdout, (message) => {
      if (isSettled) return
      if (message.type === 'complete') return settle()
      if (message.type === 'error') return settle(failure(message.message || run.failureText))
      try {
        if (message.type === 'progress') run.onProgress?.(message.value ?? 0, message.stage)
        else run.onMessage?.(message)
      } catch {
        // A listener's trouble is not the run's.
      }
    })
    child.on('error', settle)
    // Not "exit": the last lines may still be in the pipes then.
    child.on('close', (code, signal) => {
      if (code === 0) return settle()
      const end = signal ? nameSignal(signal) : `code ${code}`
      const excerpt = stderr() && `: ${stderr().slice(0, STDERR_EXCERPT_LENGTH)}`
      settle(failure(`${run.exitName ?? 'ml-engine'} exited with ${end}${excerpt}`))
    })
  })
}
