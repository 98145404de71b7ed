/*
 * Self-tests that drive the real dictation system, its window and the helper, and report each
 * result as an outcome. They act on two shared singletons, so the order matters: the window must
 * have been created before its developer tools can open, and a started system stays on until the
 * stop test runs. Expected obstacles come back as failed outcomes, while anything thrown is left
 * to the caller.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { CliAction } from '@main/dictation/cli/cli.action'
import { adjustForScreenBounds, calculateWindowPosition, displayAt } from '@main/dictation/cli/window-placement'
import { NOT_IN_INPUT } from '@main/dictation/system/dictation'
import { DictationSystemManager } from '@main/dictation/system/dictation-system-manager'
import { typeOrCopy } from '@main/dictation/system/type-text'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import { dictationWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { DictationTestType } from '@shared/devtools/self-tests'
import { getDictationWindowSize } from '@shared/dictation/window-sizes'
import { SherpaOnnxModel } from '@shared/types/enums'
import { failed, passed, passedWith, type Routine } from './outcome'

const dictation = DictationSystemManager.getInstance()
const dictationWindow = DictationWindowManager.shared

async function testStart() {
  // Starting twice counts as a pass and leaves the running system with the engine it already has.
  if (dictation.isInitialized()) return passed('Dictation system already enabled')
  // An obstacle is handed on as the error text, and nothing is initialized.
  const obstacle = CliAction.shared.findObstacle()
  if (obstacle) return failed(obstacle)
  OBS_LOGGER.info({ event: 'devtools.dictation.enable', message: 'Enabling dictation system' })
  const isEnabled = await dictation.initialize({
    engineType: 'sherpa',
    modelLocation: SherpaOnnxModel.EnglishZipformer,
    engineMemoryMode: 'on_demand',
  })
  return isEnabled
    ? passed('Dictation system enabled (use "Disable dictation" to disable)')
    : failed('Failed to enable dictation system')
}

async function testStop() {
  // Stopping what is not running passes too, so this test can be used for tidying up at any time.
  if (!dictation.isInitialized()) return passed('Dictation system already disabled')
  OBS_LOGGER.info({ event: 'devtools.dictation.disable', message: 'Disabling dictation system' })
  await dictation.cleanup()
  return passed('Dictation system disabled')
}

async function testExecStart() {
  const { error, isInInputArea, focusedWindow, cursorPosition } = await CliAction.shared.execDictationStart()
  // The missing window and cursor below are no errors: they are reported as "Unknown" and the test
  // still passes.
  if (error) return failed(error)
  return passedWith({
    isInInputArea,
    focusedWindow: focusedWindow?.appName || 'Unknown',
    cursorPosition: cursorPosition ? `${cursorPosition.x},${cursorPosition.y}` : 'Unknown',
  })
}

/** As a dictation types its text: key by key. */
async function testSendText() {
  // The time makes the text differ from run to run, so an earlier run's text is not mistaken for
  // this one.
  const text = `Test ${Date.now()}`
  const { fallbackToClipboard } = await typeOrCopy(text, { typingMethod: 'direct', whenFree: async () => 0 })
  // Ending up on the clipboard counts as a failure, since the test is about typing. The message
  // repeats the text so that it can be recognized there.
  return fallbackToClipboard
    ? failed(`The text could not be typed and is on the clipboard: "${text}"`)
    : passed(`Test text typed: "${text}"`)
}

async function testShowWindow() {
  const { error, isInInputArea, cursorPosition: cursor } = await CliAction.shared.execDictationStart()
  // Two cases share this exit: the helper's own error wins, and without one the text for a cursor
  // outside an input area is used.
  if (error || !isInInputArea) return failed(error ?? NOT_IN_INPUT)
  if (!cursor) return failed('Failed to get cursor position')
  const size = getDictationWindowSize(false)
  // The display is looked up from the cursor, so with several screens the window is fitted to the
  // one where the cursor is.
  const { id: displayId, bounds } = displayAt(cursor)
  // The position is first worked out from the cursor and the window size, and then corrected
  // against the bounds of that display. The size must be the same in both steps.
  const position = adjustForScreenBounds(calculateWindowPosition(cursor, size), size, bounds)
  const context = { cursor, position, size, displayId, bounds }
  OBS_LOGGER.debug({ event: 'devtools.window.position', message: 'Showing the dictation window', context })
  await dictationWindow.showAt(position)
  const lines = [
    `Window shown at position: x=${position.x}, y=${position.y}`,
    `Window size: ${size.width}x${size.height}`,
    `Cursor position: x=${cursor.x}, y=${cursor.y}`,
    `Screen bounds: ${JSON.stringify(bounds)}`,
  ]
  return passed(lines.join('\n'))
}

async function testCloseWindow() {
  await dictationWindow.hide()
  return passed('Dictation window closed')
}

function testOpenDevTools() {
  // This test does not create the window itself. It asks for the other test first, because there
  // is no page to inspect before that.
  if (!dictationWindow.isCreated()) {
    return failed('Dictation window not created. Please run "Show the dictation window" first.')
  }
  const page = dictationWindow.getWebContents()
  if (!page) return failed('Failed to get WebContents from dictation window')
  page.openDevTools()
  return passed('DevTools opened for dictation window')
}

async function testPermissions() {
  const { accessibility, microphone, screenRecording } = await CliAction.shared.checkAllPermissions()
  // A permission that the helper does not mention gets a cross here, the same as a denied one.
  const mark = (isGranted?: boolean) => (isGranted ? '✅' : '❌')
  const lines = [
    `Accessibility: ${mark(accessibility)}`,
    `Microphone: ${mark(microphone)}`,
    `Screen Recording: ${mark(screenRecording)}`,
  ].join('\n')
  // Only these two decide the result. Screen recording is shown in the list, but its absence does
  // not fail the test.
  const missing = [
    ...(accessibility ? [] : ["Accessibility is not granted, so the helper program can't run"]),
    ...(microphone ? [] : ['Microphone is not granted']),
  ]
  // The list goes along as output even on failure, so the marks can be read next to the error.
  // With the microphone alone denied, the error has one line and the output three.
  return missing.length > 0 ? failed(missing.join('\n'), lines) : passed(lines)
}

/** They leave behind what they switch on, for the next test to use. */
export const DICTATION_TESTS: Record<DictationTestType, Routine> = {
  [DictationTestType.SystemState]: () => passedWith({ status: dictation.getStatus() }),
  [DictationTestType.Start]: testStart,
  [DictationTestType.Stop]: testStop,
  [DictationTestType.ExecStart]: testExecStart,
  [DictationTestType.SendText]: testSendText,
  [DictationTestType.ShowWindow]: testShowWindow,
  [DictationTestType.CloseWindow]: testCloseWindow,
  [DictationTestType.OpenDevTools]: testOpenDevTools,
  [DictationTestType.WarmupState]: async () => passedWith(await dictationWarmupService.getState()),
  [DictationTestType.PermissionCheck]: testPermissions,
}
