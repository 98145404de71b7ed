/*
 * Checks how a recording's settings become a frame rate, file names with a recovery entry, and the
 * key of the notice shown on stopping.
 */
import { expect, test } from 'vitest'
import {
  buildAudioArchiveRecorderInfo,
  clampRecordingFrameRate,
  resolveRealtimeStopSaveNotificationKey,
} from './recording'

test('frame rates go down to the next step, and senseless ones to the usual', () => {
  // 10 lies below every step and NaN compares false with all of them, so both get the default of
  // 30.
  expect([15, 45, 60, 240, 10, Number.NaN].map(clampRecordingFrameRate)).toEqual([15, 30, 60, 120, 30, 30])
})

test('a sound recording is named after its quality, and registered for recovery only when it is saved', () => {
  const plan = { saveLocation: '/s', fileStem: 'x', preset: 'lossless', recoveryScene: 'microphone-record' } as const
  expect(buildAudioArchiveRecorderInfo(plan)).toMatchObject({
    tempFileName: 'x.webm',
    saveFileName: 'x.wav',
    recovery: { scene: 'microphone-record', tempFileStrategy: 'central-recovery-dir' },
  })
  // Not saving outweighs an explicit recovery request.
  const heardOnly = buildAudioArchiveRecorderInfo({ ...plan, isSave: false, recovery: { scene: 'realtime-app' } })
  expect(heardOnly.recovery).toBeUndefined()
})

test('the notice names what is being made', () => {
  // Video decides before the preset is looked at, and a missing mode counts as sound only.
  expect([
    resolveRealtimeStopSaveNotificationKey('lossless', 'audio-and-video'),
    resolveRealtimeStopSaveNotificationKey('lossless'),
    resolveRealtimeStopSaveNotificationKey('balanced', 'audio'),
  ]).toEqual(
    ['processingAudioVideo', 'processingAudio', 'processingCompressedAudio'].map(
      (key) => `notification.saveRecording.${key}`,
    ),
  )
})
