import type { Duplex, Writable } from 'node:stream'
import { Command } from '@main/core/command'
import { OBS_LOGGER } from '@main/core/logger'
import { followKills } from '@main/engines/memory-kills'
import { readLines } from '@main/engines/whisper/read-lines'

/** The runner's fourth pipe takes one command a line. */
const COMMAND_PIPE = 3
/** Said of each clip that is too short to decode. */
const TOO_SHORT = 'whisper_full_with_state: input is too short'

interface RunnerStart {
  /** Names the session in the log. */
  logName: string
  program: string
  args: readonly string[]
  folder: string
  /** The whole lines that one read completed. */
  onLines(lines: string[]): void
  onDiagnostics(text: string): void
}

/** A live whisper runner. It hears 16 kHz mono sound of signed 16-bit samples on `input`, whose end ends the work. */
export class RunnerProcess {
  private isKilled = false
  private readonly nameSignal = followKills()

  static async start(start: RunnerStart): Promise<RunnerProcess> {
    // How it ended is judged below.
    const run = await Command.shared.getProcessRunner(start.logName, { ignoreOutput: true, ignoreErrorFn: () => true })
    return new RunnerProcess(start, spawn(run, start))
  }

  /** Why it failed, or nothing. Settles once it has gone and all of its output was handed over. */
  readonly ended: Promise<Error | undefined>

  private constructor(
    private readonly owner: RunnerStart,
    private readonly child: ReturnType<typeof spawn>,
  ) {
    const flushes = [
      readLines(child.stdout, (text) => owner.onLines(text.split('\n').filter(Boolean))),
      readLines(child.stderr, (text) => {
        const lines = text.split(/(?<=\n)/).filter((line) => !line.trimStart().startsWith(TOO_SHORT))
        if (lines.length > 0) owner.onDiagnostics(lines.join(''))
      }),
    ]
    // A write to a runner that has gone fails, and its end tells why.
    for (const pipe of [child.stdin, this.commands]) pipe?.on('error', () => {})
    this.ended = child.then((result) => {
      for (const flush of flushes) flush()
      return this.judge(result)
    })
  }

  get pid(): number | undefined {
    return this.child.pid
  }

  get input(): Writable {
    return this.child.stdin
  }

  /** Answers false when the command could not be written. It is never repeated. */
  sendCommand(command: string): boolean {
    const isOpen = this.commands?.writable ?? false
    if (isOpen) this.commands?.write(`${command}\n`)
    const message = isOpen ? 'custom command sent' : 'custom pipeline not available, skip command'
    OBS_LOGGER.info({ event: 'whisper.realtime.command', message, context: { logName: this.owner.logName, command } })
    return isOpen
  }

  kill(): void {
    this.isKilled = true
    this.child.kill('SIGKILL')
  }

  private get commands(): Writable | undefined {
    // Whatever its type says, Node can write to it.
    return (this.child.stdio[COMMAND_PIPE] as Duplex | null) ?? undefined
  }

  private judge(result: Awaited<ReturnType<typeof spawn>>): Error | undefined {
    const { exitCode, signal } = result
    if (exitCode === undefined && signal === undefined) return new Error(result.originalMessage || result.shortMessage)
    if (this.isKilled || (!exitCode && !signal)) return undefined
    const reason = signal ? `signal ${this.nameSignal(signal)}` : `exit code ${exitCode}`
    return new Error(`whisper process terminated abnormally: ${reason}`)
  }
}

function spawn(run: Awaited<ReturnType<Command['getProcessRunner']>>, { program, args, folder }: RunnerStart) {
  return run(program, args, { cwd: folder, stdio: ['pipe', 'pipe', 'pipe', 'pipe'], buffer: false, reject: false })
}
