/*
 * Connects one card on two days, with another birth of its top folder each time, and expects one
 * name from `homeOf`.
 */
import { stat } from 'node:fs/promises'
import { expect, test, vi } from 'vitest'
import { homeOf } from './recording-home'

vi.mock('node:fs/promises', { spy: true })

test('a card is known when it is connected again, though the top of exFAT is born anew each time', async () => {
  const top = await stat('/')
  const connect = (day: number) => {
    // 340 ms divide by 10, so `sureHomeOf` answers nothing and the disk's name decides.
    const birthtimeMs = Date.UTC(2026, 0, day, 9, 30, 12, 340)
    vi.mocked(stat).mockResolvedValueOnce(Object.assign(Object.create(top), { birthtimeMs }))
    return homeOf('/REC0.wav')
  }
  expect(await connect(5)).toBe(await connect(6))
})
