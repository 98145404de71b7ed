/*
 * Tests the service, a capture session, the saving of a recording, the choice between engine and
 * window, and the matching of sources. A small Node program in the data folder takes the engine's
 * place: it is started through a launcher with `serve` or `capture`, and misbehaves on purpose.
 * Marker files beside it switch on a failing or a slow start, and fake timers replace the long
 * waits. CONFIG, PATH and the developer's override are shared state, so the tests that change them
 * put them back.
 */
import fs, { existsSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runtimeDebugState } from '@main/core/runtime-debug-state'
import { privacy } from '@platform/testing'
import type { CaptureEngineSource } from '@shared/capture-engine/protocol'
import { captureArguments } from '@shared/capture-engine/protocol'
import { RecordingMode } from '@shared/types/enums'
import type { RecordingRecoverySession } from '@shared/types/recording'
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import { writeLauncher } from '../../../scripts/build/launcher'
import { CaptureEnginePipelineManager } from '../pipeline/capture-pipeline-manager'
import { recordingRecoveryService } from '../recovery/recording-recovery.service'
import { mergeSourcesWithCaptureEngineMetadata } from '../sources/desktop-sources'
import { normalizeCaptureEngineSourceId } from '../sources/source-id'
import { findCaptureEngineSourceByName, resolveConfiguredCaptureEngineSourceId } from '../sources/source-matching'
import { awaitEnd } from './await-notice'
import { CaptureEngineManager, type EngineNotice } from './capture-engine-manager'
import { CaptureEngineFallbackManager, getCaptureEngineRuntimePolicy } from './capture-path'
import { type CaptureNotice, CaptureSession } from './capture-session'

vi.mock('@platform', () => import('@platform/testing'))

const inData = (name: string) => join(CONFIG.dirs.appDir, name)

/** Stands for the engine, and does what the real one should not. */
const PROGRAM = `
const { existsSync } = require('node:fs')
const say = (message) => console.log(JSON.stringify(message))
if (process.argv[2] === 'capture') {
  const event = (event, payload) => console.error(JSON.stringify({ type: 'event', event, payload }))
  event('capture.ready', { sessionId: 's' })
  console.error('plain text')
  event('capture.micVolume', { rms: '0.5' })
  event('mic.unmuted', { sessionId: 's' })
  event('capture.ended', { reason: 'stopped' })
  process.stdout.write(Buffer.alloc(200_000))
} else {
  if (existsSync(${JSON.stringify(inData('broken'))})) process.exit(3)
  if (existsSync(${JSON.stringify(inData('slow'))})) for (const end = Date.now() + 4000; Date.now() < end; );
  const waiting = []
  require('node:readline').createInterface(process.stdin).on('line', (line) => {
    const { id, method } = JSON.parse(line)
    const answer = (rest) => say({ type: 'response', id, ...rest })
    if (method === 'health.ping') answer({ ok: true, result: { status: 'ok' } })
    if (method === 'capabilities.get') waiting.push(() => answer({ ok: true, result: id }))
    if (method === 'permissions.get') waiting.reverse().forEach((late) => late()), answer({ ok: false, error: { code: 'x' } })
    if (method === 'sources.list') console.log('no json'), answer({ ok: true, result: [] })
    if (method === 'microphones.list') say({ type: 'event', event: 'microphone.devicesChanged', payload: {} })
    if (method === 'permissions.openSettings') process.exit(1)
  })
}`

// The manager spawns a single file, so the launcher joins the Node binary and the program into
// one. What the manager adds follows these two, which puts `serve` or `capture` at
// process.argv[2].
beforeAll(async () => {
  const program = inData('program.cjs')
  writeFileSync(program, PROGRAM)
  CONFIG.libs.captureEngineBin = inData('engine')
  await writeLauncher(CONFIG.libs.captureEngineBin, [process.execPath, program])
})

describe('the service', () => {
  // A generous limit, so that a slow computer does not fail these tests; the one timeout tested
  // here is reached with a fake clock.
  const manager = new CaptureEngineManager({ requestTimeoutMs: 60_000 })
  const notices: EngineNotice['type'][] = []
  manager.on('engineEvent', ({ type }) => notices.push(type))
  afterEach(() => {
    // Stopping relies on a real timer to send SIGKILL to a process that ignores SIGTERM, so the
    // fake clock has to go first.
    vi.useRealTimers()
    return manager.stop()
  })

  test('answers each request by its number, and says why one failed', async () => {
    // With no process the request is refused before it takes a number. The ping in `start` is
    // therefore number 1, and the next two requests are 2 and 3.
    await expect(manager.getCapabilities()).rejects.toThrow('service is not running')
    await manager.start()
    // The program holds both back until permissions.get arrives and then answers the later one
    // first. Each result is the request's own number, so a mix-up would show as ['3', '2'].
    const answers = [manager.getCapabilities(), manager.getCapabilities()]
    await expect(manager.getPermissions()).rejects.toThrow('Capture engine error [x]: unknown error')
    expect(await Promise.all(answers)).toEqual(['2', '3'])
    // The program prints a line that is not JSON ahead of this answer; it must be skipped without
    // harm to the request.
    expect(await manager.listSources()).toEqual([])

    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const devices = new Promise((resolve) => manager.onMicrophoneDevicesChanged(resolve))
    // The program replies to this request with an event and no response, so it has to time out.
    // The expectation is attached before the clock moves, so that the rejection finds a handler.
    const silence = expect(manager.listMicrophoneDevices()).rejects.toThrow('in time: microphones.list (60000ms)')
    // The event proves that the request has reached the program. It carries no devices, hence the
    // empty list.
    expect(await devices).toEqual([])
    vi.advanceTimersByTime(60_000)
    await silence
  })

  test('comes back after a crash, but not after a start that failed', async () => {
    await manager.start()
    const { pid } = manager
    // Drops the notices of the starts so far, leaving just those that follow the crash.
    notices.length = 0
    // The program exits on this request without answering, so it is the exit that rejects it.
    await expect(manager.openPermissionSettings()).rejects.toThrow('The capture engine has ended')
    await expect.poll(() => notices).toEqual(['exited', 'ready'])
    expect(manager.pid).not.toBe(pid)
    await manager.stop()

    // With this file the program exits before it reads a line. The service has not run by then, so
    // `start` fails and no restart may follow.
    writeFileSync(inData('broken'), '')
    await expect(manager.start()).rejects.toThrow('The capture engine has ended')
    expect(manager.isRunning).toBe(false)
    // The marker would make each later start of the program fail as well.
    rmSync(inData('broken'))
  })

  test('is waited for when it takes long to start, as on a busy computer', async () => {
    // Keeps the program in a busy loop for 4000 ms, twice the limit of 2000 ms. It is slow but not
    // at a standstill, so the start must succeed.
    writeFileSync(inData('slow'), '')
    const slow = new CaptureEngineManager({ requestTimeoutMs: 2000 })
    await slow.start()
    await slow.stop()
    rmSync(inData('slow'))
  })
})

test('a capture reports its end only when all its samples have been read', async () => {
  // In its capture mode the program announces the end on stderr first and only then writes 200,000
  // bytes to stdout. The session has to hold 'ended' back until they are read.
  const session = new CaptureSession({ global: true })
  const notices: CaptureNotice[] = []
  session.on('sessionEvent', (notice) => notices.push(notice))
  session.start()
  await expect.poll(() => notices.at(-1)?.type).toBe('exited')
  // How many 'data' notices there are depends on how the pipe splits the bytes, so they are left
  // out here and checked by their sum below.
  const others = notices.filter(({ type }) => type !== 'data')
  // The line of plain text leaves no notice. Incomplete values are filled in: the text '0.5'
  // becomes the number 0.5, a missing peak 0 and a missing session id an empty text.
  expect(others).toEqual([
    { type: 'ready', payload: { sessionId: 's' } },
    { type: 'micVolume', payload: { sessionId: '', rms: 0.5, peak: 0 } },
    { type: 'micState', payload: { sessionId: 's', state: 'unmuted', uid: undefined } },
    { type: 'ended', payload: { reason: 'stopped' } },
    { type: 'exited', code: 0 },
  ])
  expect([session.bytesRead, notices.at(-2)]).toEqual([200_000, others[3]])
})

test('on a slow disk, the end of a film is waited for as long as the film grows', async () => {
  const session = new CaptureSession({ global: true })
  // Each look at the path gets the next file, of 1, 2, 3 and again 3 bytes. The session is never
  // started, so no end can come: growth prolongs the wait, and the fourth look, which finds
  // nothing new, ends it with false.
  const look = vi.spyOn(session, 'filmPath', 'get')
  for (const size of [1, 2, 3, 3]) {
    writeFileSync(inData(`film-${size}`), Buffer.alloc(size))
    look.mockReturnValueOnce(inData(`film-${size}`))
  }
  expect([await awaitEnd(session, 100), look.mock.calls.length]).toEqual([false, 4])
})

test('a live recording is saved once a slow disk has taken all of it, and no words wait for that', async () => {
  const tempFilePath = inData('talk.pcm')
  vi.spyOn(recordingRecoveryService, 'createSession').mockResolvedValue({ tempFilePath } as RecordingRecoverySession)
  // Gives the size of the file at the moment of saving in place of a path, so `saveFilePath` tells
  // how much had reached the disk.
  vi.spyOn(recordingRecoveryService, 'saveSession').mockImplementation(async () => `${statSync(tempFilePath).size}`)
  let wakeDisk = () => {}
  const { open } = fs
  // Holds back the first opening of a file until wakeDisk is called. Later calls go to the real
  // function.
  vi.spyOn(fs, 'open').mockImplementationOnce((...call) => {
    wakeDisk = () => open(...call)
  })
  const pipeline = new CaptureEnginePipelineManager({
    target: 'microphone-only',
    scope: 'microphone',
    logPrefix: 'test',
    createTranscriptionConsumer: () => ({ id: 'transcription', write() {}, end() {}, error() {} }),
    onRuntimeInterrupted() {},
    onRecordingFailed() {},
  })
  const recordingMode = RecordingMode.Audio
  await pipeline.start({ isSave: true, saveLocation: inData(''), tempFileName: '', saveFileName: '', recordingMode })
  await expect.poll(() => pipeline.captureOrchestrator?.captureSession?.isEnded).toBe(true)
  // Has to resolve while the disk still sleeps. If it waited for the file, the test would hang
  // here, since wakeDisk is called further down.
  await pipeline.endCapture()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const saving = pipeline.stop()
  // Half a minute passes on the fake clock with the file not yet open. `stop` must not give up in
  // that time and save what is incomplete.
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  wakeDisk()
  await saving
  expect(pipeline.saveFilePath).toBe('200000')
})

test('a capture has one target, in the order of its options', () => {
  const outputFormat = { sampleRate: 16_000, channels: 1, sampleFormat: 's16le' }
  // `micOnly` wins over `global` and `sourceId`, which leave no argument behind.
  expect(captureArguments({ micOnly: true, global: true, sourceId: 'window:1', outputFormat }).join(' ')).toBe(
    'capture --mic-only --sample-rate 16000 --channels 1 --format s16le',
  )
  // The expected text is split at '|', because the path with a space must stay one argument.
  expect(captureArguments({ sourceId: 'window:1', recordingOutputPath: '/a b.mov', frameRate: 60 })).toEqual(
    'capture|--source|window:1|--record-output|/a b.mov|--frame-rate|60'.split('|'),
  )
})

describe('who captures', () => {
  const decide = () => new CaptureEngineFallbackManager().decide('microphone-only')
  const platform = (name: 'linux' | 'win32') => {
    Object.assign(CONFIG, { platform: name, isLinux: name === 'linux', isMac: false })
  }
  afterEach(() => {
    // The next test counts on Linux and on no override.
    platform('linux')
    runtimeDebugState.setCaptureEngineOverride('auto')
  })

  test('is a window where the engine cannot run, and where a developer says so', async () => {
    // No sound server was asked here.
    expect(await decide()).toMatchObject({ path: 'webview', fallbackReason: 'binary_not_found' })
    platform('win32')
    expect(await decide()).toEqual({
      path: 'webview',
      fallbackReason: 'not_macos',
      fallbackDetail: 'platform=win32',
    })
    runtimeDebugState.setCaptureEngineOverride('force-capture-engine')
    // The override decides even where the engine cannot run, while the policy's `enabled` stays
    // false.
    expect([await decide(), getCaptureEngineRuntimePolicy().enabled]).toEqual([{ path: 'capture-engine' }, false])
    runtimeDebugState.setCaptureEngineOverride('force-webview')
    expect((await decide()).path).toBe('webview')
  })

  test('is the engine also without a permission, which it asks for itself', async () => {
    const { askSoundServer } = await import('./sound-server')
    const folder = inData('tools')
    // Two commands that do nothing and succeed stand in for the sound server's tools. They come
    // first in PATH, so they are found before any real ones.
    for (const tool of ['parec', 'pactl']) await writeLauncher(join(folder, tool), ['true'])
    vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
    // What is found out here is remembered, so PATH can be restored before the decision is made.
    await askSoundServer()
    vi.unstubAllEnvs()
    expect(await decide()).toEqual({ path: 'capture-engine' })
    // A denied permission is not among HARD_FALLBACK_REASONS. The engine is still chosen, and the
    // denial shows only in the detail.
    privacy.getMediaAccessStatus.mockResolvedValue('denied')
    const manager = new CaptureEngineFallbackManager()
    const fallbackDetail = 'ignore-soft-unavailable: microphone_denied status=denied'
    expect(await manager.decide('microphone-only')).toEqual({ path: 'capture-engine', fallbackDetail })
    expect(existsSync(CONFIG.libs.captureEngineBin!)).toBe(true)
  })
})

describe('the source that the user chose', () => {
  // The kind comes from the id, so 'window:7' gives 'window'. Only some of the fields are filled
  // in, hence the cast.
  const source = (uiSourceId: string, displayName: string, appName?: string, bundleId?: string) =>
    ({
      uiSourceId,
      sourceKind: uiSourceId.split(':')[0],
      displayName,
      appName,
      nativeTargetRef: { bundleId },
    }) as CaptureEngineSource
  // The names are awkward on purpose: one has a double space and a size in brackets, one holds the
  // app's name before the title, and one window belongs to the Dock.
  const sources = [
    source('screen:1', 'Main  Display (1512x982)'),
    source('screen:2', 'Second display'),
    source('window:7', 'Editor - Letter', 'Editor'),
    source('window:8', 'Bar', 'Bar', 'com.apple.Dock'),
  ]

  // Case, extra spaces and the size do not matter, so 'main display' finds screen:1. A window is
  // found by its app's name or by the title that follows it. A part of a word such as 'lette', a
  // word shared by both screens and an empty name find nothing.
  test.each([
    ['screen', 'main display', 'screen:1'],
    ['screen', 'display', undefined],
    ['window', 'letter', 'window:7'],
    ['window', 'Editor', 'window:7'],
    ['window', 'lette', undefined],
    ['window', '', undefined],
  ] as const)('is found among each %s by the name "%s"', (kind, name, id) => {
    expect(findCaptureEngineSourceByName(name, kind, sources)?.uiSourceId).toBe(id)
  })

  test('is captured under the number that it has now', async () => {
    const resolve = (captureEngineSourceId: string, captureEngineSourceName?: string) =>
      resolveConfiguredCaptureEngineSourceId({ captureEngineSourceId, captureEngineSourceName }, async () => sources)
    // No source has the number 9, so the name decides and yields the present number.
    expect(await resolve('screen:9', 'Main Display')).toBe('screen:1')
    // Without a name there is nothing to search by, and the id stays as it is.
    expect(await resolve('screen:9')).toBe('screen:9')
    // The last part of a window's id is cut off, so 'window:1234:0' becomes 'window:1234'. It is
    // kept although neither number nor name is found, whereas a screen in the same position is an
    // error.
    expect(await resolve('window:1234:0', 'gone')).toBe('window:1234')
    await expect(resolve('screen:9', 'gone')).rejects.toThrow('Capture-engine screen source not found: screen:9')
    expect(() => normalizeCaptureEngineSourceId(':5')).toThrow('Invalid display media id: :5')
  })

  test('is never a part of the system', () => {
    // window:8 is the Dock's and has to go. window:9 is unknown to the engine and stays: a lack of
    // metadata is no reason to drop a source.
    const desktop = ['window:7', 'window:8', 'window:9'].map((id) => ({ name: id, captureEngineSourceId: id }))
    const merged = mergeSourcesWithCaptureEngineMetadata(desktop as never, sources)
    expect(merged.map(({ name }) => name)).toEqual(['window:7', 'window:9'])
  })
})
