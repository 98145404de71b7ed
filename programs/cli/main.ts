/*
 * Starts the command server, keeps it running while the starting process lives, and turns a failed
 * start into an exit code. Arguments are checked before anything is connected; then the commands
 * are opened over Wayland or, when that yields nothing, over X11. Requests reach them through
 * `serve`, while standard output carries events, among them the line that says it is listening.
 * Signals and the loss of the parent lead to the same shutdown, which closes the commands first.
 */
import { XServer } from '@platform/linux/x11-server'
import { LISTENING_LINE, PORT_TAKEN_CODE, TOKEN_VARIABLE } from '@shared/dictation/helper-protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Flags, UsageError } from '../common/flags'
import type { Report } from './binding'
import { Commands } from './commands'
import { Keyboard } from './keyboard'
import { serve } from './server'
import { Shortcuts } from './shortcuts'
import { openWayland } from './wayland/open'

const PARENT_POLL_MS = 200
const CLOSE_MS = 1000

const write = (line: string) => void process.stdout.write(`${line}\n`)

/** Says so as an event too, because nobody may be waiting for the command's own answer. */
async function reported(work: Promise<string>): Promise<string> {
  return await work.catch((error) => {
    write(`ERROR:${tryGetErrorMessage(error)}`)
    throw error
  })
}

async function connect(): Promise<XServer> {
  const x = await XServer.connect()
  x.client.on('end', () => process.exit(1))
  return x
}

async function openX11(x: XServer, report: Report): Promise<Commands> {
  const [keyboard, grabber] = await Promise.all([Keyboard.open(x), connect()])
  const commands = new Commands(x, keyboard, new Shortcuts(keyboard, grabber, report))
  // Has to finish before the commands are handed on: the server starts only afterwards, so no
  // request can get ahead of it.
  await commands.recover()
  return commands
}

async function run([mode, ...args]: string[]): Promise<void> {
  const parent = process.ppid
  if (mode !== 'server') throw new UsageError('Usage: quillmere-cli server --port PORT')
  const flags = new Flags(args)
  const port = flags.number('--port')
  const token = flags.text('--app-token') ?? process.env[TOKEN_VARIABLE]
  if (!port || !token) throw new UsageError(`A port and a token are needed: --port, and ${TOKEN_VARIABLE}`)

  const x = await connect()
  // Colons separate the fields, so the key must hold none. A key of ":" leaves its field empty.
  const report = (id: string, key: string, state: string) => write(`TRIGGER:${id}:${key.replaceAll(':', '')}:${state}`)
  const commands = (await openWayland(x, report)) ?? (await openX11(x, report))

  const leave = () => {
    // Closing gets one second. Whichever comes first sets the exit code: 0 once it has settled,
    // even with an error, or 1 when time is up.
    setTimeout(() => process.exit(1), CLOSE_MS)
    void commands.close().finally(() => process.exit(0))
  }
  // A second signal of the same kind finds no handler and ends the process at once.
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.once(signal, leave)
  // Not killed with its parent, as other programs are: first no key may be left pressed.
  const watch = setInterval(() => {
    if (process.ppid === parent) return
    clearInterval(watch)
    leave()
  }, PARENT_POLL_MS)

  await serve(port, token, {
    write,
    close: () => commands.close(),
    run: (command, name, options) => {
      const work = commands.run(command, name, options)
      return name === 'batchBind' ? reported(work) : work
    },
  })
  write(LISTENING_LINE)
}

// Nobody is left to read; the watch on the parent ends it.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
run(process.argv.slice(2)).catch((error) => {
  const code = error instanceof UsageError ? 2 : error.code === 'EADDRINUSE' ? PORT_TAKEN_CODE : 1
  process.stderr.write(`${tryGetErrorMessage(error)}\n`, () => process.exit(code))
})
