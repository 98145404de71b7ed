/*
 * Turns the body of a request into stages of commands, runs them and writes their results.
 * `readRequest` brings single commands and batches into the same form, which `runRequest` works
 * through stage by stage. One flag, set by a failure or by an awaited output, holds until the end
 * of the request: what has not started by then is reported as skipped.
 */
import type { CliCommandResult, CliStage } from '@shared/dictation/helper-protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isRecord } from '@shared/utils/is-record'

type Run = (command: string, mode: string, options: Record<string, string>) => Promise<string>
type Write = (result: CliCommandResult) => void

interface Request {
  commands: unknown[]
  stages: CliStage[]
  stopOnError: boolean
  isStreamed: boolean
}

/**
 * With three commands, 0 to 2 pass, but 3, -1 and the text "0" do not.
 */
const isIndexOf = (commands: unknown[]) => (value: unknown) => Number.isInteger(value) && Number(value) in commands

function readStages(commands: unknown[], stages: unknown): CliStage[] | undefined {
  // One bad index makes the whole request unreadable. An empty list of stages passes, and then
  // every command is skipped.
  const isStage = (stage: unknown) =>
    isRecord(stage) && Array.isArray(stage.commands) && stage.commands.every(isIndexOf(commands))
  return Array.isArray(stages) && stages.every(isStage) ? (stages as CliStage[]) : undefined
}

/** Reads a single command as a batch of one. Undefined for anything else. */
export function readRequest(body: Record<string, unknown>): Request | undefined {
  if (typeof body.command === 'string') {
    const stages: CliStage[] = [{ commands: [0], mode: 'sequential' }]
    return { commands: [body], stages, stopOnError: false, isStreamed: true }
  }
  const { commands, execution, stream } = body
  if (!Array.isArray(commands) || !isRecord(execution)) return undefined
  const isStaged = execution.mode === 'stages'
  const inOrder: CliStage[] = [{ commands: [...commands.keys()], mode: 'sequential' }]
  const stages = isStaged ? readStages(commands, execution.stages) : inOrder
  return stages && { commands, stages, stopOnError: execution.stopOnError === true, isStreamed: stream === true }
}

/**
 * A failure becomes a result and not a rejection, so `Promise.all` waits for the neighbours of a
 * failed command too. Options are passed on as text: 5 becomes "5".
 */
async function runCommand(run: Run, record: unknown): Promise<Pick<CliCommandResult, 'status' | 'output'>> {
  try {
    const { command, mode, options } = isRecord(record) ? record : {}
    const texts = Object.entries(isRecord(options) ? options : {}).map(([name, value]) => [name, String(value)])
    return { status: 'success', output: await run(String(command), String(mode), Object.fromEntries(texts)) }
  } catch (error) {
    return { status: 'error', output: `ERROR: ${tryGetErrorMessage(error)}` }
  }
}

/** Writes one result for each command, also for those that were skipped. */
export async function runRequest(request: Request, run: Run, write: Write): Promise<void> {
  const { commands, stages, stopOnError, isStreamed } = request
  const results = new Map<number, CliCommandResult>()
  const finish = (result: CliCommandResult) => {
    results.set(result.commandIndex, result)
    if (isStreamed) write(result)
  }
  let isStopped = false
  for (const [stage, { commands: indexes, mode, stopWhen }] of stages.entries()) {
    const runOne = async (commandIndex: number) => {
      const outcome = isStopped ? { status: 'skipped', output: '' } : await runCommand(run, commands[commandIndex])
      finish({ commandIndex, stage, ...outcome })
      if (stopOnError && outcome.status === 'error') isStopped = true
    }
    // Parallel commands all check the flag before the first of them ends, so an error among them
    // skips only later stages. In sequence, it skips the very next command.
    if (mode === 'parallel') await Promise.all(indexes.map(runOne))
    else for (const index of indexes) await runOne(index)
    // The whole output has to match. This works without `stopOnError`, and the command may belong
    // to an earlier stage.
    if (stopWhen && results.get(stopWhen.commandIndex)?.output === stopWhen.output) isStopped = true
  }
  for (const commandIndex of commands.keys()) {
    // Whoever asked counts the results.
    if (!results.has(commandIndex)) finish({ commandIndex, status: 'skipped', output: '' })
  }
  // They come in the order of finishing, which can differ from that of the commands;
  // `commandIndex` tells which is which.
  if (!isStreamed) for (const result of results.values()) write(result)
}
