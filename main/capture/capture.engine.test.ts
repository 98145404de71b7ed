/*
 * Drives the capture pipeline against a real sound server and a freshly built engine, from the
 * microphone to the saved file. A consumer that only counts bytes stands for transcription, so
 * sound heard is measured as an amount and not as content. The tests share one save folder and the
 * recovery records, which makes their order matter.
 */
import { existsSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { RecordingMode } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { buildCaptureEngine } from '../../tests/support/capture-engine'
import { SENTENCES } from '../../tests/support/librivox'
import { installFfmpeg } from '../../tests/support/runtime'
import { hasSoundServer, type SoundServer, startSoundServer } from '../../tests/support/sound-server'
import { soundOf } from '../../tests/support/tones'
import { CaptureEnginePipelineManager } from './pipeline/capture-pipeline-manager'
import { recordingRecoveryService } from './recovery/recording-recovery.service'

vi.mock('@platform', () => import('@platform/testing'))

const saveLocation = join(CONFIG.dirs.cacheDir, 'live')
const saveInfo: SaveInfo = {
  isSave: true,
  saveLocation,
  tempFileName: 'talk.webm',
  saveFileName: 'talk.m4a',
  recordingMode: RecordingMode.Audio,
  recovery: { scene: 'realtime-microphone', tempFileStrategy: 'central-recovery-dir' },
}

let sound: SoundServer
let bytesHeard = 0
const write = (chunk: Buffer) => {
  bytesHeard += chunk.length
}
/**
 * Counts 32,000 bytes as one second, so 16,000 bytes give 0.5.
 */
const secondsHeard = () => bytesHeard / 32_000

async function startPipeline(more: Partial<SaveInfo> = {}) {
  const interrupted = vi.fn<(error: Error) => void>()
  const pipeline = new CaptureEnginePipelineManager({
    target: 'microphone-only',
    scope: 'microphone',
    logPrefix: 'test',
    createTranscriptionConsumer: () => ({ id: 'transcription', write, end: () => {}, error: () => {} }),
    onRuntimeInterrupted: interrupted,
    onRecordingFailed: interrupted,
  })
  // Reset before each start, so that sound from an earlier pipeline does not satisfy the waits of
  // the next test.
  bytesHeard = 0
  await pipeline.start({ ...saveInfo, ...more })
  return { pipeline, interrupted }
}

const pending = () => recordingRecoveryService.listPendingSessions()

// The whole group is skipped on other platforms and where pulseaudio is not available.
describe.runIf(process.platform === 'linux' && hasSoundServer('pulseaudio'))('a live session on the engine', () => {
  beforeAll(async () => {
    sound = await startSoundServer()
    // Child processes inherit process.env by default, so this must come before a pipeline starts.
    Object.assign(process.env, sound.env)
    await Promise.all([installFfmpeg(), runMigrations()])
    CONFIG.libs.captureEngineBin = await buildCaptureEngine()
  })
  // The server is still undefined if its start failed, and the optional call keeps that first
  // error from being hidden by a second.
  afterAll(() => sound?.stop())

  test('hands on the microphone, without what was said in a pause, and saves it', async () => {
    const { pipeline, interrupted } = await startPipeline()
    await sound.speak(SENTENCES[1].path)
    await pipeline.pause()
    const atPause = secondsHeard()
    await sound.speak(SENTENCES[2].path)
    expect(secondsHeard()).toBe(atPause)
    pipeline.resume()
    await expect.poll(secondsHeard).toBeGreaterThan(atPause + 0.5)
    // Two stops at once must both settle and leave a single saved recording.
    await Promise.all([pipeline.stop(), pipeline.stop()])
    expect(pipeline.saveFilePath).toBe(join(saveLocation, 'talk.m4a'))
    // With 0 digits, toBeCloseTo accepts a difference of less than half a second.
    expect(soundOf(pipeline.saveFilePath!).length / 32_000).toBeCloseTo(secondsHeard(), 0)
    await pipeline.forceCleanup()
    expect([existsSync(pipeline.saveFilePath!), await pending(), interrupted.mock.calls]).toEqual([true, [], []])
  })

  test('says so once when the engine is killed, before what there is is saved', async () => {
    const { pipeline, interrupted } = await startPipeline()
    await vi.waitFor(() => expect(secondsHeard()).toBeGreaterThan(1), 20_000)
    // SIGKILL cannot be caught, so the engine gets no chance to finish its work. A process ended
    // by a signal has no exit code, hence code=null in the message below.
    process.kill(pipeline.captureOrchestrator!.captureSession!.pid!, 'SIGKILL')
    await vi.waitFor(() => expect(interrupted).toHaveBeenCalledOnce(), 20_000)
    expect(pipeline.saveFilePath).toBeUndefined()
    await pipeline.stop()
    expect(interrupted.mock.lastCall![0].message).toBe('capture-engine exited unexpectedly (code=null)')
    // The first test leaves talk.m4a in the same folder, so the numbered name is expected here.
    expect(pipeline.saveFilePath).toBe(join(saveLocation, 'talk-2.m4a'))
    expect(await pending()).toEqual([])
  })

  test('keeps a recording that cannot be saved, and removes one that is thrown away', async () => {
    const { pipeline } = await startPipeline()
    await vi.waitFor(() => expect(secondsHeard()).toBeGreaterThan(0.5), 20_000)
    // Cleanup without a stop before it throws the recording away, so no session may stay pending.
    await pipeline.forceCleanup()
    expect(await pending()).toEqual([])

    const taken = join(saveLocation, 'taken')
    const { pipeline: next } = await startPipeline({ saveLocation: taken })
    await vi.waitFor(() => expect(secondsHeard()).toBeGreaterThan(0.5), 20_000)
    rmSync(taken, { recursive: true })
    // A plain file now takes the folder's place, so nothing can be saved beneath that path.
    writeFileSync(taken, '')
    await next.stop()
    await next.forceCleanup()
    const [session] = await pending()
    // Unlike above, cleanup after a failed save must keep the session and its sound.
    expect([next.saveFilePath, session?.status, statSync(session!.tempFilePath).size > 10_000]).toEqual([
      undefined,
      'failed',
      true,
    ])
    // Recovery is pointed at the folder that still works.
    const { recovered } = await recordingRecoveryService.recoverSessions([session!.sessionId], {
      targetDirectory: saveLocation,
    })
    expect(readdirSync(saveLocation)).toContain('talk-Recovered.m4a')
    expect(soundOf(recovered[0]!.outputPath).length).toBeGreaterThan(10_000)
  })
})
