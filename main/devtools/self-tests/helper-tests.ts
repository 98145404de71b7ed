/*
 * Self-tests of the helper program, one building block at a time. Most fetch the HTTP client, send
 * one command and turn the raw answer into an outcome; the typing and dictation tests go through
 * the shared action instead. A missing client is an ordinary failure, not an exception.
 */
import { CliAction } from '@main/dictation/cli/cli.action'
import type { HttpCliClient } from '@main/dictation/cli/http-cli-client'
import { parseLocationOutput } from '@main/dictation/cli/output-texts'
import { displays } from '@platform'
import { CliTestType } from '@shared/devtools/self-tests'
import { CliCommand, type CliMode, CursorMode, WindowMode } from '@shared/dictation/helper-protocol'
import { failed, passed, passedWith, type Routine, readHelperAnswer } from './outcome'

async function withClient(use: (client: HttpCliClient) => ReturnType<Routine>) {
  const client = await CliAction.shared.getHttpClient()
  return client ? use(client) : failed('HTTP client not available')
}

/**
 * Builds a routine and sends nothing yet. The client is fetched on each run, so a routine made at
 * load time works with whatever client exists later.
 */
const ask =
  (command: CliCommand, mode: CliMode): Routine =>
  () =>
    withClient(async (client) => readHelperAnswer(await client.exec({ command, mode, options: {} })))

const askForPosition = ask(CliCommand.Cursor, CursorMode.GetPosition)

/** In the coordinates that windows are placed in. */
async function testCursorPosition() {
  const answer = await askForPosition()
  // A failed answer is returned as it is, because its output holds no position to parse.
  if (!answer.success) return answer
  const { x, y } = parseLocationOutput(answer.output, displays.getAllDisplays())
  // One check covers both numbers: if x is 12 and y is NaN, the sum is NaN and the test fails.
  return Number.isFinite(x + y) ? passed(`x:${x};y:${y}`) : failed(`Unreadable position: ${answer.output}`)
}

async function testKeyboardInput() {
  const text = `Dictation test ${Date.now()}`
  await CliAction.shared.inputText(text, false)
  return passed(`Test text sent: "${text}"`)
}

async function testDictationStart() {
  const { error, isInInputArea, focusedWindow, cursorPosition } = await CliAction.shared.execDictationStart()
  if (error) return failed(error)
  // Without a focused window the names are undefined. The record then holds null, since JSON would
  // drop an undefined field and hide that nothing was found.
  const { appName, appId, winTitle } = focusedWindow ?? {}
  return passedWith({
    isInInputArea,
    focusedWindow: focusedWindow ? { appName, appId, winTitle } : null,
    cursorPosition: cursorPosition ?? null,
  })
}

/** The helper program's building blocks. */
export const HELPER_TESTS: Record<CliTestType, Routine> = {
  [CliTestType.HttpClientAvailable]: () => withClient(() => passed('HTTP client available')),
  [CliTestType.CursorIsPresent]: ask(CliCommand.Cursor, CursorMode.IsPresent),
  [CliTestType.CursorPosition]: testCursorPosition,
  [CliTestType.FocusedWindow]: ask(CliCommand.Window, WindowMode.GetFocusedWindow),
  [CliTestType.KeyboardInput]: testKeyboardInput,
  [CliTestType.DictationStart]: testDictationStart,
}
