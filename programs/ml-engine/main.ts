/*
 * Picks a command by the first argument, runs it with the remaining ones as flags, and turns the
 * outcome into an exit code. `run` catches what a command throws, logs it and also sends it as a
 * message, in the form that the command's reader expects. The watch on the parent is set up before
 * any command starts.
 */
import { tryGetErrorMessage } from '@shared/log/errors'
import { Flags, UsageError } from '../common/flags'
import { goBeforePages } from '../common/memory'
import { dieWithParent } from '../common/parent'
import { recognizeFile, warmUp } from './commands/asr'
import { serveDtln } from './commands/dtln-daemon'
import { oneShot } from './commands/one-shot'
import { diarize } from './commands/speaker-diarize'
import { serveStream } from './commands/stream'
import { serveTranslation } from './commands/translate'
import { detectVoice } from './commands/vad'
import { separateVocals } from './commands/vocal-separate'
import { LIVE_SWITCHES } from './live/options'
import { log, send, sendControl } from './output'

const COMMANDS = new Map<string, (flags: Flags) => Promise<void>>([
  ['asr', oneShot(recognizeFile)],
  ['vad', oneShot(detectVoice)],
  ['asr-warmup', oneShot(warmUp)],
  ['vocal-separate', oneShot(separateVocals)],
  ['speaker-diarize', oneShot(diarize)],
  ['asr-realtime', serveStream],
  ['asr-dictation', serveStream],
  ['dtln-daemon', serveDtln],
  ['translate', serveTranslation],
])

/**
 * Without arguments the name is empty, matches no command and leads to the usage error.
 */
async function run([name = '', ...args]: string[]): Promise<number> {
  try {
    const command = COMMANDS.get(name)
    if (!command) throw new UsageError(`Usage: quillmere-ml-engine ${[...COMMANDS.keys()].join('|')} [options]`)
    await command(new Flags(args, LIVE_SWITCHES))
    return 0
  } catch (error) {
    const message = tryGetErrorMessage(error)
    log('ERROR', message)
    if (name === 'dtln-daemon') sendControl({ type: 'fatal', message })
    else send({ type: name === 'translate' ? 'fatal' : 'error', message })
    // Code 2 tells a wrong call from a run that failed.
    return error instanceof UsageError ? 2 : 1
  }
}

dieWithParent()
goBeforePages()
// Nobody is left to read.
process.stdout.on('error', () => process.exit(1))
// The callback of this empty write comes after all earlier output has gone out; exiting at once
// could cut off the last message in a pipe.
void run(process.argv.slice(2)).then((code) => process.stdout.write('', () => process.exit(code)))
