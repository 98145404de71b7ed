/*
 * Builds the development version of the app and tries out its developer tools against a real
 * desktop, another program and a sound server. The first four tests share one app, whose tools
 * `beforeAll` opens and which stay open throughout; `pass` runs a single check there and looks for
 * a failure among the results. The last test starts a second app with the switch for automation,
 * kills it in the middle of two recordings and has them recovered. It reaches into the main
 * process through Node's inspector, which `connectToMainProcess` opens.
 */
import { once } from 'node:events'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { RecordingMode } from '@shared/types/enums'
import type { PendingRecording, SaveInfo } from '@shared/types/recording'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import WebSocket from 'ws'
import { run } from '../scripts/setup/commands.mjs'
import { ROOT } from '../scripts/setup/folders.mjs'
import { startApp, type TestApp } from './support/app'
import { buttonOf } from './support/main-window'
import { TEST_TRANSDUCER } from './support/ml-engine'
import { descendantsOf } from './support/processes'
import { Programs } from './support/programs'
import { startRecorder } from './support/recording'
import { seriousFindings, untranslatedTexts } from './support/screen-checks'
import { type SoundServer, startSoundServer } from './support/sound-server'
import { waitFor } from './support/wait'

const TOOLS = 'Developer Tools (Dev Mode)'
/** The debugger of a process opens when it is asked to, on a port of its own. */
const DEBUGGABLE = { NODE_OPTIONS: '--inspect-port=127.0.0.1:0' }
const buildDir = join(ROOT, 'dist', 'development')

let sound: SoundServer
let app: TestApp
let programs: Programs

const dialog = () => app.page.getByTestId('dev-tools')
const button = (name: string | RegExp) => dialog().getByRole('button', { name, exact: true })
const results = () => dialog().getByRole('region', { name: 'Results' }).innerText()
const openTab = (name: string) => dialog().getByRole('tab', { name }).click()
const openGroup = (name: string) => dialog().getByRole('radio', { name }).click()

/** The press leaves the keyboard where `before` has put it: a countdown may be over before anybody could move it. */
async function pass(name: string, before?: () => Promise<unknown>): Promise<void> {
  await before?.()
  await button(`Run: ${name}`).press('Enter')
  // `has` looks for its locator inside each list item. It therefore starts from the page: one that
  // started from the dialog would look for the dialog within the item and find nothing.
  const runButton = app.page.getByRole('button', { name: `Run: ${name}`, exact: true })
  const card = dialog().getByRole('listitem').filter({ has: runButton })
  // The picture appears with the outcome, so the results are not read before the check is over.
  await card.getByRole('img').waitFor()
  expect(await results()).not.toContain('❌')
}

beforeAll(async () => {
  // As from a terminal: this process is a test, and its pages would be bundled for one.
  const env = { NODE_ENV: '', QM_BUILD_DIR: buildDir }
  // The build has to be finished before the app starts, since the app is run from `buildDir`.
  if (!run(process.execPath, ['--import', 'tsx', join(ROOT, 'scripts/build.ts'), '--development'], env)) {
    throw new Error('The development build failed')
  }
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11', buildDir, env: DEBUGGABLE })
  programs = new Programs(app.desktop!, sound)
  await buttonOf(app)(TOOLS).click()
})
afterAll(async () => {
  programs?.stop()
  await app?.dispose()
  sound?.stop()
})

test('both suites pass, and the tests reach another program, the dictation window and the live window', async () => {
  await openGroup('Suites')
  for (const name of ['Helper basics', 'Dictation basics']) {
    await button(`Run the suite: ${name}`).click()
    await dialog().getByRole('status').waitFor()
    expect(await results()).not.toContain('❌')
  }

  const file = join(app.home, 'typed')
  // Created beforehand so that `typed` can read it even before the terminal has started `cat`.
  writeFileSync(file, '')
  // Without `-icanon` the terminal would hold the text back until Enter is pressed, and the file
  // would stay empty.
  programs.start('xterm', '-T', 'typewriter', '-e', `stty -icanon; cat > '${file}'`)
  const terminal = await waitFor('the terminal', () => app.desktop!.findWindow('typewriter'))
  const focusTerminal = () => app.desktop!.run('xdotool', 'windowactivate', '--sync', terminal)
  const typed = () => readFileSync(file, 'utf8')
  await openGroup('Helper program')
  await pass('HTTP client')
  await pass('Focused window', focusTerminal)
  await pass('Keyboard input', focusTerminal)
  // Anchored at both ends: nothing else may have been typed into the terminal.
  await expect.poll(typed).toMatch(/^Dictation test \d+$/)

  await openGroup('Dictation')
  // Dictation is switched on here, before the checks that type and show its window, and off again
  // after them.
  for (const name of ['Permissions', 'State of dictation', 'Enable dictation']) await pass(name)
  await pass('Type a test text', focusTerminal)
  // Only the end is compared, as the file still holds the text of the keyboard check.
  await expect.poll(typed).toMatch(/Test \d+$/)
  await pass('Show the dictation window', focusTerminal)
  expect(await app.action('windows.isWindowVisible', 'DictationWindow')).toBe(true)
  await pass('Close the dictation window')
  await pass('Disable dictation')
  await openGroup('Live window')
  await pass('Open the global live window')
  await app.findPage(/global-realtime\.html/)
  await openGroup('Watched folders')
  await pass('State of the watch service')
})

test('the switches change the next query, session and capture', async () => {
  await openTab('Runtime')
  await dialog().getByRole('switch', { name: 'SQL query log' }).click()
  await expect
    .poll(async () => {
      // The switch affects queries made from now on, so each round makes a new one and then
      // searches the output.
      await app.database('media.getAllLight')
      return app.output
    })
    .toContain('sql-query')
  const ownTools = dialog().getByRole('switch', { name: 'Main window developer tools' })
  // The first click must turn the switch on and the second off, which leaves the window as it was
  // for the next tests.
  for (const isOn of [true, false]) {
    await ownTools.click()
    await expect.poll(() => ownTools.isChecked()).toBe(isOn)
  }

  // The choice is made before the session starts because it reaches the engine as an argument on
  // its command line, which is where it is checked.
  await dialog().getByRole('radio', { name: 'FixedWindow' }).click()
  const saveInfo = { isSave: false }
  await app.action('sherpaRealtimeMicrophone.start', { model: TEST_TRANSDUCER }, saveInfo)
  const engine = descendantsOf(app.process.pid!).find(({ command }) => command.includes('asr-realtime'))
  expect(engine?.command).toContain('--mode fixed-window')
  // Ends the engine, so that no session is left running for the tests that follow.
  await app.action('sherpaRealtimeMicrophone.stop')

  await dialog().getByRole('radio', { name: 'Force the window' }).click()
  await openTab('Capture engine')
  await button('Run: Capture path').click()
  await dialog().getByText('dev-tools override: force-webview').waitFor()
})

test('the capture engine starts, shows a source and stops', async () => {
  // A busy machine may have given the service up, and the tab tells what it found when it was opened.
  await app.action('captureEngine.debugStartServe')
  await openTab('Capture engine')
  await button('Refresh').click()
  // Begins with a stop, so that the start below is a real one and the disabled button can be seen
  // in between.
  await button('Stop').click()
  await dialog().getByText('Stopped', { exact: true }).waitFor()
  expect(await button('Run: sources.list').isDisabled()).toBe(true)
  await button('Start').click()
  await button('Run: sources.list').click()
  await button('Picture of a screen').click()
  await dialog().getByRole('img', { name: 'Entire screen preview' }).waitFor()
  await button('Stop').click()
  await dialog().getByText('Stopped', { exact: true }).waitFor()
})

test('every tab reads well', async () => {
  for (const tab of await dialog().getByRole('tab').all()) {
    await tab.click()
    expect(await seriousFindings(app.page, '[data-testid=dev-tools]')).toEqual([])
    // The name of this request is shown as it is in every language, so it does not count as text
    // without a translation.
    const requests = /^(permissions)\.get$/
    expect((await untranslatedTexts(app.page)).filter((text) => !requests.test(text))).toEqual([])
  }
})

/** Evaluates code in the main process, as its debugger does. */
async function connectToMainProcess(driven: TestApp) {
  // Node opens its inspector on this signal. The port is 0 in `DEBUGGABLE`, so the system picks a
  // free one and the address can be learned only from the output.
  driven.process.kill('SIGUSR1')
  const address = await waitFor('the inspector', () => /Debugger listening on (\S+)/.exec(driven.output)?.[1])
  const socket = new WebSocket(address)
  onTestFinished(() => socket.terminate())
  await once(socket, 'open')
  // Takes the next message for the answer and uses the same id each time, so each call must be
  // awaited before the next.
  return async (expression: string): Promise<unknown> => {
    // Listens before it sends, or a quick answer could be missed.
    const answer = once(socket, 'message')
    const params = { expression, awaitPromise: true, returnByValue: true }
    socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }))
    // The outer `result` belongs to the protocol's reply, the inner one describes the value of the
    // expression.
    return JSON.parse(String((await answer)[0])).result.result.value
  }
}

test('automation, and nothing else, recovers interrupted recordings without ffmpeg', async () => {
  // The app of the other tests runs without `QM_E2E`, so the hook for recovery must not exist
  // there.
  expect(await (await connectToMainProcess(app))('typeof __QM_RECORDING_RECOVERY_E2E__')).toBe('undefined')
  const driven = await startApp({ env: { ...DEBUGGABLE, QM_E2E: '1' } })
  onTestFinished(() => driven.dispose())
  // `count` does not wait, so the buttons must be on the page before the developer tools can be
  // found missing.
  await buttonOf(driven)('Settings').waitFor()
  expect(await buttonOf(driven)(TOOLS).count()).toBe(0)
  // One of each kind, since a film is to become an MP4 and a voice a WAV. The counts at the end
  // expect one conversion of either sort.
  const recordings = [
    { recordingMode: RecordingMode.Video, saveFileName: 'film.mp4' },
    { recordingMode: RecordingMode.Audio, saveFileName: 'voice.wav' },
  ]
  for (const recording of recordings) {
    const saveLocation = join(driven.userData, 'data', 'caches')
    const recovery = { scene: 'microphone-record' }
    const saveInfo = {
      isSave: true,
      saveLocation,
      tempFileName: `${recording.saveFileName}.webm`,
      recovery,
      ...recording,
    }
    await driven.action('microphoneRecording.startRecord', saveInfo as SaveInfo)
    await driven.page.evaluate(
      `api.action('microphoneRecording.sendData', new TextEncoder().encode('as it was').buffer)`,
    )
    // Killed with the recording open, so it is never finished and must turn up as pending. Each
    // recording gets an app run of its own.
    await driven.kill()
    // `connectToMainProcess` takes the first address that it finds, so no output of the killed
    // process may be left.
    driven.output = ''
    await driven.start()
  }

  const evaluate = await connectToMainProcess(driven)
  // The replacements must be in place before the recovery, which would otherwise call for the real
  // conversion.
  await evaluate('__QM_RECORDING_RECOVERY_E2E__.installMocks()')
  const { value: pending } = await driven.action<{ value: PendingRecording[] }>('recordingRecovery.listPending')
  const ids = pending.map(({ sessionId }) => sessionId)
  const { value } = await driven.action<{ value: { recovered: { outputPath: string }[] } }>(
    'recordingRecovery.recoverSelected',
    ids,
  )
  // The bytes sent before each kill come out unchanged, although they are no real sound or film.
  expect(value.recovered.map(({ outputPath }) => readFileSync(outputPath, 'utf8'))).toEqual(['as it was', 'as it was'])
  const counts = '__QM_RECORDING_RECOVERY_E2E__.snapshot()'
  expect(await evaluate(counts)).toEqual({ convertToWavCalls: 1, convertToMp4Calls: 1, openPathCalls: [] })
  await evaluate('__QM_RECORDING_RECOVERY_E2E__.cleanup()')
  // After the cleanup the counters are back at zero.
  expect(await evaluate(counts)).toEqual({ convertToWavCalls: 0, convertToMp4Calls: 0, openPathCalls: [] })
})
