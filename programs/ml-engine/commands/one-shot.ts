import { createInterface } from 'node:readline'
import { parseRecord } from '@shared/utils/parse-record'
import type { Flags } from '../../common/flags'
import { reportUnread, send } from '../output'

/** Reads a command's options and answers the work to do, so that a bad command line fails before any model loads. */
export type OneShotCommand = (flags: Flags) => () => Promise<void>

export const oneShot = (command: OneShotCommand) => async (flags: Flags) => {
  const work = command(flags)
  reportUnread(flags)
  createInterface({ input: process.stdin }).on('line', (line) => {
    // A signal, since an exit would wait for the decoding thread, and exit code 0 would mean success.
    if (parseRecord(line)?.type === 'abort') process.kill(process.pid, 'SIGTERM')
  })
  await work()
  send({ type: 'complete' })
}
