/*
 * Compares the application's text input with `xdotool` as both type the same 500 characters into a
 * real editor, on a display started for the purpose. The display and the home folder must be in
 * the environment before the application's modules are imported and before the editor is spawned.
 * Each measurement empties the editor, lets the clock run until the typed keys have been read, and
 * then saves. Sending the keys is thus not enough to stop the clock.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startDisplay } from '../../tests/support/desktop'
import { waitFor } from '../../tests/support/wait'
import { stageCli } from '../build/programs/cli'
import { millisecondsOf, report, sideBySide } from './measure'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 7)
/**
 * The sentence has 73 characters with its last space, so seven make 511, which are cut to 500.
 */
const TEXT = 'It was a bright morning, and the words came as fast as they were spoken. '.repeat(7).slice(0, 500)

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = folder
const file = join(folder, 'typed.txt')
writeFileSync(file, '')
const display = await startDisplay()
// Set on this process, so that the imported modules see it and the spawned editor inherits it.
Object.assign(process.env, display.env, { HOME: folder, NO_AT_BRIDGE: '1' })
const { CliAction } = await import('@main/dictation/cli/cli.action')
const { CliServerManager } = await import('@main/dictation/cli/cli-server-manager')
const { XServer } = await import('@platform/linux/x11-server')
const { waitUntilRead } = await import('../../programs/cli/ping')

let editor: ChildProcess | undefined
const server = new CliServerManager(() => join(folder, 'quillmere-cli'))
try {
  await stageCli({ flavour: 'release', folder })
  editor = spawn('mousepad', ['--disable-server', file], { stdio: 'ignore' })
  // The search fails while there is no such window. The empty answer counts as "not yet", so the
  // wait goes on.
  const window = await waitFor('the editor', () =>
    display.run('xdotool', 'search', '--onlyvisible', '--name', 'typed.txt').catch(() => ''),
  )
  const x = await XServer.connect()
  const cli = new CliAction(server)
  // Called before the rounds, so that whatever it has to set up is not counted in the first of
  // them.
  await cli.getHttpClient()

  /** Until the editor has read the last key. */
  const measure = async (type: () => Promise<unknown>) => {
    await display.run('xdotool', 'windowactivate', '--sync', window, 'key', 'ctrl+a', 'key', 'Delete')
    // The keys that empty the editor must have been read before the clock starts, or their
    // handling would count as typing.
    await waitUntilRead(x, Number(window))
    const ms = await millisecondsOf(async () => {
      await type()
      await waitUntilRead(x, Number(window))
    })
    await display.run('xdotool', 'key', 'ctrl+s')
    // Ends are trimmed on both sides, so a line break at the end of the saved file makes no
    // difference.
    await waitFor('the whole text', () => readFileSync(file, 'utf8').trimEnd() === TEXT.trimEnd())
    return ms
  }
  const figures = await sideBySide(
    ROUNDS,
    () => measure(() => cli.inputText(TEXT, true)),
    () => measure(() => display.run('xdotool', 'type', '--delay', 0, TEXT)),
  )
  report('500 characters typed into an editor', { ...figures, unit: 'ms', ratioAtMost: 1.2 })
  x.close()
} finally {
  // The editor has to be gone before the display and the folder are taken away, because its home
  // lies in that folder. `kill` answers false when the editor has already ended, and then there is
  // no exit left to wait for.
  await server.stop()
  // It saves its settings as it ends.
  if (editor?.kill()) await once(editor, 'exit')
  display.stop()
  rmSync(folder, { recursive: true, force: true })
}
