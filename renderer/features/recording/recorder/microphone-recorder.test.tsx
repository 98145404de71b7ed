/*
 * Drives a `MicrophoneRecorder` against doubles of the browser's media devices, with three
 * microphones to choose from. The doubles keep the tracks that were opened and the encoders that
 * were made, so a test can see what is still live. Nothing finishes by itself where the order
 * matters: `lateAnswer` holds up a promise until the test resolves it, and the encoder's chunks
 * and stop event come when the test calls `deliver` and `finish`.
 */
import { MICROPHONE_DEVICE_VALUES } from '@renderer/services/microphones'
import { useDeviceStore } from '@renderer/store/devices.store'
import { lateAnswer } from '@renderer/testing/answers'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installMedia, media, preferMicrophone } from '../testing/media-doubles'
import { MicrophoneRecorder } from './microphone-recorder'

/**
 * Looked up at each call, so after a second start it means the second encoder.
 */
const encoder = () => media.encoders.at(-1)!
const listening = () => media.opened.filter(({ readyState }) => readyState === 'live').map(({ label }) => label)
/** Long enough for everything that no answer holds up. */
const settle = () => new Promise((resolve) => setTimeout(resolve))

let recorder: MicrophoneRecorder

beforeEach(() => {
  installMedia(['desk', 'headset', 'lapel'])
  recorder = new MicrophoneRecorder()
})
afterEach(() => {
  // Closes at once what a test has left running, while the stubbed globals are still there.
  recorder.cancel()
  vi.unstubAllGlobals()
})

test('the end waits for every chunk and every sample that was still on its way', async () => {
  // One holds up the write of a chunk, the other the sending of samples, so that each can be
  // released by itself.
  const [written, sent] = [lateAnswer(), lateAnswer()]
  const onRecordEnd = vi.fn()
  await recorder.start('desk', { onData: () => written.promise, onRecordEnd })
  await recorder.startRealtimePcmStream({ onChunk: () => sent.promise })
  media.taps[0]!.port.onmessage!({ data: { type: 'chunk', samples: new Float32Array(4800).buffer } })
  recorder.stop()
  // Nor is the last word, which the microphone has heard a moment ago, lost.
  expect([recorder.recordingStatus, encoder().state, listening()]).toEqual(['STOPPED', 'recording', ['desk']])
  await expect.poll(() => [encoder().state, listening()]).toEqual(['inactive', []])
  encoder().deliver('last words')
  encoder().finish()

  await settle()
  written.resolve()
  await settle()
  expect(onRecordEnd).not.toHaveBeenCalled()
  sent.resolve()
  await expect.poll(() => onRecordEnd).toHaveBeenCalledOnce()
  const [[recorded]] = onRecordEnd.mock.calls as [[Blob]]
  expect(await recorded.text()).toBe('last words')
})

test('a pause lets in what was still on its way, unless the recording goes on at once', async () => {
  await recorder.start('desk')
  recorder.pause()
  expect([recorder.recordingStatus, encoder().state]).toEqual(['PAUSED', 'recording'])
  // After this wait the delayed pause has to have reached the encoder.
  await recorder.waitForRealtimePcmIdle()
  expect(encoder().state).toBe('paused')
  recorder.resume()
  recorder.pause()
  // Comes before the pause has taken effect and must call it off, or the encoder would stand still
  // while the recorder counts as running.
  recorder.resume()
  await recorder.waitForRealtimePcmIdle()
  expect(encoder().state).toBe('recording')
})

test('a late stop event of one recording leaves the next one alone', async () => {
  const ended = vi.fn()
  await recorder.start('desk', { onRecordEnd: () => ended('first') })
  const first = encoder()
  recorder.stop()
  // Allowed at once, since the status is `STOPPED` although the first encoder has not finished.
  await recorder.start('headset', { onRecordEnd: () => ended('second') })
  first.finish()
  await expect.poll(() => ended.mock.calls).toEqual([['first']])
  await expect.poll(listening).toEqual(['headset'])
  expect([recorder.isRecording, recorder.micDeviceId]).toEqual([true, 'headset'])
})

test('microphones change one at a time, and one that opens after the stop is closed', async () => {
  await recorder.start('desk')
  const slow = lateAnswer()
  media.open = () => slow.promise
  // `lapel` is asked for before `headset` has been answered, so `headset` is either skipped or
  // closed again.
  const changes = [recorder.switchDevice('headset'), recorder.switchDevice('lapel')]
  slow.resolve()
  await Promise.all(changes)
  expect(listening()).toEqual(['lapel'])

  const late = lateAnswer()
  const opening = vi.fn(() => late.promise)
  media.open = opening
  const change = recorder.switchDevice('desk')
  // The stop has to fall into the opening, not before it.
  await expect.poll(() => opening).toHaveBeenCalled()
  recorder.stop()
  late.resolve()
  await change
  await expect.poll(listening).toEqual([])
  expect(media.opened.at(-1)?.label).toBe('desk')
})

test('a recording stays with the microphone that was chosen when the system prefers another one', async () => {
  preferMicrophone('desk')
  await recorder.start('desk')
  preferMicrophone('headset')
  // The sound server has moved the first one, and moves the next one when this happens again.
  await settle()
  preferMicrophone('desk')
  preferMicrophone('headset')
  // One opening by the start and two later ones, each of the chosen device.
  await expect.poll(() => media.opened.map(({ label }) => label)).toEqual(['desk', 'desk', 'desk'])
  expect(listening()).toEqual(['desk'])
})

test('a microphone that cannot be opened ends the recording, which is delivered all the same', async () => {
  const events = { onFailed: vi.fn(), onRecordEnd: vi.fn() }
  await recorder.start('desk', events)
  media.open = async () => {
    throw new Error('busy')
  }
  await recorder.switchDevice('headset')
  encoder().finish()
  await expect.poll(() => events.onRecordEnd).toHaveBeenCalledOnce()
  // The reason is `manual` because `switchDevice` ends the recording through `stop`, which leaves
  // time for the last sound.
  expect([events.onFailed.mock.calls, recorder.getLastStopPayload()?.reason]).toEqual([[[new Error('busy')]], 'manual'])

  await recorder.start('headset', events)
  expect([recorder.isRecording, recorder.getLastStartError(), events.onFailed.mock.calls.length]).toEqual([
    false,
    new Error('busy'),
    2,
  ])
})

test('a stop during the start leaves no microphone open', async () => {
  const slow = lateAnswer()
  media.open = () => slow.promise
  const start = recorder.start('desk')
  recorder.stop()
  slow.resolve()
  await start
  // No encoder was ever made, as the start ended before `run`.
  expect([recorder.recordingStatus, listening(), media.encoders]).toEqual(['STOPPED', [], []])
})

/**
 * Without names only the entry that follows the system is left, which is no device of its own.
 */
const listMicrophones = (...names: string[]) => {
  const followSystem = { value: MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM, label: '', isFollowSystem: true }
  const devices = [followSystem, ...names.map((value) => ({ value, label: value }))]
  useDeviceStore.setState({ inputDevices: devices.map((device) => ({ default: false, isVirtual: false, ...device })) })
}

// A row holds what comes before the loss, the loss itself and what follows. In the last one no
// track ends; only the list of devices becomes empty.
test.each([
  ['at once', () => {}, () => media.opened[0]!.end(), () => {}],
  ['at the resume', () => recorder.pause(), () => media.opened[0]!.end(), () => recorder.resume()],
  // The sound server has given the track what the speakers play.
  ['when no other is left', () => listMicrophones('headset'), () => listMicrophones(), () => {}],
])('a lost microphone ends the recording %s', async (_when, before, lose, after) => {
  await recorder.start('desk')
  before()
  expect(listening()).toEqual(['desk'])
  lose()
  after()
  // Nothing is awaited after the loss: the end has to come within the same call.
  expect(recorder.getLastStopPayload()).toMatchObject({
    reason: 'track-ended',
    track: { kind: 'audio', label: 'desk' },
  })
  expect([recorder.recordingStatus, encoder().state]).toEqual(['STOPPED', 'inactive'])
})

test('a cancelled recording calls for no end, and a failing encoder for one', async () => {
  const events = { onFailed: vi.fn(), onRecordEnd: vi.fn(), bufferData: false }
  await recorder.start('desk', events)
  recorder.cancel()
  encoder().finish()
  await settle()
  expect(events.onRecordEnd).not.toHaveBeenCalled()

  await recorder.start('desk', events)
  encoder().deliver('not kept')
  encoder().onerror!({ error: new Error('out of memory') })
  encoder().finish()
  // Called once, with `undefined`, since `bufferData: false` keeps no chunks.
  await expect.poll(() => events.onRecordEnd.mock.calls).toEqual([[undefined]])
  // The stop event after the error must not count as a second failure.
  expect(events.onFailed).toHaveBeenCalledOnce()
  expect(recorder.getLastStopPayload()).toMatchObject({ reason: 'runtime-error', errorMessage: 'out of memory' })
})
