/*
 * Feeds pieces heard and missed to `HeardSound` and checks where spans land.
 */
import { expect, test } from 'vitest'
import { HeardSound } from './heard-sound'

test('what an engine never heard puts later words further on in the recording', () => {
  const sound = new HeardSound()
  const second = 32_000
  sound.hear(2 * second)
  sound.miss(second)
  sound.miss(second)
  sound.hear(3 * second)
  sound.miss(second)
  sound.hear(second)
  expect(sound.inRecording({ startMs: 1000, endMs: 2500 })).toEqual({ startMs: 1000, endMs: 4500 })
  // Start 2000 is at the first gap and gains 2000; end 5000 is at the second and skips it.
  expect(sound.inRecording({ startMs: 2000, endMs: 5000 })).toEqual({ startMs: 4000, endMs: 7000 })
  expect(sound.inRecording({ startMs: 5500, endMs: 6000 })).toEqual({ startMs: 8500, endMs: 9000 })
})
