/*
 * Starts both the program and its decoder threads, which run this same script. A thread has a
 * parent port and serves jobs on it; the main thread reads the options and transcribes the file.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { PROMPT_VARIABLE } from '@shared/constants/transcribe/whisper-cli-args'
import { tryGetErrorMessage } from '@shared/log/errors'
import { UsageError } from '../common/flags'
import { goBeforePages } from '../common/memory'
import { dieWithParent } from '../common/parent'
import { serveDecodeJobs } from './decoder-thread'
import { parseOptions } from './options'
import { printDiagnostic } from './output'
import { transcribeFile } from './transcribe-file'

const warn = (message: string) => printDiagnostic(`warning: ${message}`)

async function main(): Promise<void> {
  dieWithParent()
  goBeforePages()
  // Nobody is reading any more, and an orderly exit would wait for the decoders.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => process.kill(process.pid, 'SIGKILL'))
  try {
    const { [PROMPT_VARIABLE]: prompt } = process.env
    // An empty variable adds no flag, just like an absent one.
    const args = [...process.argv.slice(2), ...(prompt ? ['--prompt', prompt] : [])]
    await transcribeFile(parseOptions(args, warn), warn)
  } catch (error) {
    printDiagnostic(`error: ${tryGetErrorMessage(error)}`)
    // Only sets the code, so that output still under way is written before the process ends by
    // itself.
    process.exitCode = error instanceof UsageError ? 2 : 1
  }
}

if (parentPort) serveDecodeJobs(parentPort, workerData)
else void main()
