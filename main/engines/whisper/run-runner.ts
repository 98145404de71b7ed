import { Command } from '@main/core/command'
import { CONFIG } from '@main/core/config'
import { PROMPT_VARIABLE } from '@shared/constants/transcribe/whisper-cli-args'
import { followKills } from '../memory-kills'
import { readLines } from './read-lines'
import { whisperUtils } from './whisper-utils.action'

export interface RunnerCall {
  logPrefix: string
  args: readonly string[]
  /** Ends the runner; one that does not listen is killed after five seconds. */
  signal?: AbortSignal
  /** Each call brings one or more whole lines. */
  onOutput?(lines: string): void
  onDiagnostics(lines: string): void
}

export interface RunnerEnd {
  /** Null when the runner never started or was ended by a signal. */
  exitCode: number | null
  signal: string | null
  /** Set when the runner's own output cannot tell what happened. */
  fault?: string
}

/** Runs the file runner. Answers once it has gone and all of its output was handed over, whatever the outcome. */
export async function runRunner({ logPrefix, args, signal, onOutput, onDiagnostics }: RunnerCall): Promise<RunnerEnd> {
  const run = await Command.shared.getProcessRunner(logPrefix, { ignoreOutput: true })
  if (signal?.aborted) return { exitCode: null, signal: null }
  const nameSignal = followKills()
  const at = args.indexOf('--prompt')
  const shown = at < 0 ? args : args.toSpliced(at, 2)
  const child = run(CONFIG.whisperCpp.mainBinPath[whisperUtils.getWhisperGPUEngine()], shown, {
    env: { [PROMPT_VARIABLE]: at < 0 ? '' : args[at + 1] },
    cwd: whisperUtils.getWhisperScriptDir(),
    stdin: 'ignore',
    buffer: false,
    reject: false,
  })
  const stop = () => child.kill('SIGTERM')
  signal?.addEventListener('abort', stop, { once: true })
  const flushes = [readLines(child.stdout, onOutput), readLines(child.stderr, onDiagnostics)]
  const result = await child
  signal?.removeEventListener('abort', stop)
  for (const flush of flushes) flush()

  const end = { exitCode: result.exitCode ?? null, signal: result.signal ?? null }
  if (end.signal) return { ...end, fault: `The whisper runner was ended by ${nameSignal(end.signal)}` }
  return end.exitCode === null ? { ...end, fault: result.originalMessage || result.shortMessage } : end
}
