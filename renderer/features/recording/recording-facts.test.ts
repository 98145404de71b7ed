/*
 * Pins down the small pure mappings that recording relies on: loudness to a level, a file name to
 * a type, an error to a text, and a film's size to a codec. Each is called directly with plain
 * values, and the tables hold the borders and the odd inputs.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { inferVideoMimeType } from './film/video-mime-type'
import { mapCaptureEngineLevelToVolume } from './microphone/capture-engine-volume'
import { calculateVolumeLevel } from './recorder/level-meter'
import { resolveVideoMimeType } from './recorder/media-types'
import { mapRecordingRecoveryErrorToI18nKey } from './recovery/recovery-error'

// An rms that is no number falls back on the peak, and the same 0.5 then counts for less: 81 and
// not 91. Values beyond full scale stay at 100.
test.each([
  [0, 0, 0],
  [0.0015, 0, 0],
  [0.002, 0, 3],
  [0.01, 0, 33],
  [0.5, 0, 91],
  [2, 5, 100],
  [Number.NaN, 0.5, 81],
])("the engine's loudness %d with peaks of %d reads %d", (rms, peak, volume) => {
  expect(mapCaptureEngineLevelToVolume({ rms, peak })).toBe(volume)
})

test('the meter is full at an ordinary speaking voice', () => {
  // Bytes of a waveform rest at 128. Each sample here is equally far from it, so a swing of 23 is
  // a loudness of 23 / 128, about 0.18, and already fills the meter.
  const wave = (swing: number) => Uint8Array.from({ length: 512 }, (_, index) => 128 + (index % 2 ? swing : -swing))
  expect([0, 2, 12, 23, 100].map((swing) => calculateVolumeLevel(wave(swing)))).toEqual([0, 23, 68, 100, 100])
})

test("a film's type follows its name", () => {
  const types = ['/a.MOV', '/a.mkv?x=1.avi', '/a', undefined].map(inferVideoMimeType)
  expect(types).toEqual(['video/quicktime', 'video/x-matroska', 'video/mp4', 'video/mp4'])
})

// A message with two signs goes to the cause that is listed first, here the permission. A text
// that is a key already passes unchanged.
test.each([
  ['EPERM: operation not permitted, then ENOSPC', 'recording.errors.saveDirectoryNoPermission'],
  ['write: No space left on device', 'recording.errors.storageFull'],
  ['ENOTDIR: not a directory', 'recording.errors.saveDirectoryNotFolder'],
  ["EEXIST: file already exists, mkdir '/music'", 'recording.errors.saveDirectoryNotFolder'],
  ['recording.errors.storageFull', 'recording.errors.storageFull'],
  ['ffmpeg exited with 1', 'error.recordSaveFailed'],
  [null, 'error.recordSaveFailed'],
])('"%s" is told as %s', (message, key) => {
  expect(mapRecordingRecoveryErrorToI18nKey(message)).toBe(key)
})

test('a film is H.264, which needs no second encoding, unless it is too large or transcribed live', () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  // Every type counts as supported, so only the size and the profile decide.
  vi.stubGlobal('MediaRecorder', { isTypeSupported: () => true })
  const facts = [
    {},
    { width: 3840, height: 2160 },
    { width: 5120, height: 2880 },
    { profile: 'realtime-vp9-first' },
  ] as const
  expect(facts.map((each) => resolveVideoMimeType(each).split('=')[1])).toEqual(['h264', 'h264', 'vp9', 'vp9'])
})
