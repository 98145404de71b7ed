/*
 * Plays a backlog and then an hour of sound to check what is kept for another engine.
 */
import { MOST_BACKLOG_SECONDS } from '@shared/ml-engine/packets'
import { expect, test } from 'vitest'
import { UnwrittenSound } from './unwritten-sound'

test('all that an engine may not have heard yet is there for the next one, but not hours of silence', () => {
  const sound = new UnwrittenSound()
  const second = new Uint8Array(32_000)
  const send = (seconds: number) => {
    for (let count = 0; count < seconds; count++) {
      sound.add(second)
      sound.next()
    }
  }
  send(MOST_BACKLOG_SECONDS)
  expect(sound.startAgain()).toBe(0)
  while (sound.next());
  send(3600)
  // The hour moves the beginning to 3600 - 120 = 3480 seconds, as only the backlog and 120 seconds
  // stay held.
  expect(sound.startAgain()).toBeGreaterThan(2_700_000)
  expect(sound.waitingMs).toBe(0)
})
