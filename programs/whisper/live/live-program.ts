import { parentPort } from 'node:worker_threads'
import { tryGetErrorMessage } from '@shared/log/errors'
import { UsageError } from '../../common/flags'
import { goBeforePages } from '../../common/memory'
import type { Warn } from '../../common/number-flags'
import { dieWithParent } from '../../common/parent'
import { serveLiveDecodes } from './live-decoder'

export type Print = (line: string) => void

const print: Print = (line) => process.stdout.write(`${line}\n`)
const warn: Warn = (message) => process.stderr.write(`warning: ${message}\n`)

/** The whole script of a live runner, which its decoder's thread runs, too. */
export function runLiveProgram(work: (args: readonly string[], print: Print, warn: Warn) => Promise<void>): void {
  if (parentPort) serveLiveDecodes(parentPort)
  else void runAsProcess(() => work(process.argv.slice(2), print, warn))
}

async function runAsProcess(work: () => Promise<void>): Promise<void> {
  dieWithParent()
  goBeforePages()
  // Nobody is reading any more, and an orderly exit would wait for the decoder.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => process.kill(process.pid, 'SIGKILL'))
  try {
    await work()
  } catch (error) {
    // Standard input and the decoder would keep it alive, and its owner learns of a failure by its end.
    process.stderr.write(`error: ${tryGetErrorMessage(error)}\n`, () =>
      process.exit(error instanceof UsageError ? 2 : 1),
    )
  }
}
