/*
 * Runs the capture mode that the first command-line argument names, passing it the remaining
 * arguments as flags, and tells a failure on stderr and by exit code.
 */
import { CAPTURE_SWITCHES } from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Flags, UsageError } from '../common/flags'
import { dieWithParent } from '../common/parent'
import { runCapture } from './capture'
import { serve } from './serve'

const MODES = new Map<string, (flags: Flags) => Promise<void>>([
  ['capture', runCapture],
  ['serve', serve],
])

async function run([name = '', ...args]: string[]): Promise<void> {
  const mode = MODES.get(name)
  if (!mode) throw new UsageError(`Usage: quillmere-capture-engine ${[...MODES.keys()].join('|')} [options]`)
  await mode(new Flags(args, CAPTURE_SWITCHES))
}

dieWithParent()
// Nobody is left to read.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => process.exit(1))
run(process.argv.slice(2)).catch((error) => {
  // The exit waits for the message to be written: 2 for wrong usage, 1 for any other failure.
  process.stderr.write(`${tryGetErrorMessage(error)}\n`, () => process.exit(error instanceof UsageError ? 2 : 1))
})
