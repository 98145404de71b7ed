import { power } from '@platform/testing'
import { beforeEach, expect, test, vi } from 'vitest'
import { stayAwakeFor } from './awake'

vi.mock('@platform', () => import('@platform/testing'))

beforeEach(() => void vi.useFakeTimers())

test('the computer stays awake from the first work to the last, also between two files of a row', () => {
  const letSleep = vi.fn()
  power.stayAwake.mockReturnValue(letSleep)
  const [recording, files] = [{}, {}]
  const calls = () => [power.stayAwake.mock.calls.length, letSleep.mock.calls.length]
  stayAwakeFor(recording, true)
  stayAwakeFor(files, true)
  stayAwakeFor(recording, false)
  vi.advanceTimersByTime(3_600_000)
  stayAwakeFor(files, false)
  vi.advanceTimersByTime(5000)
  stayAwakeFor(files, true)
  vi.advanceTimersByTime(3_600_000)
  expect(calls()).toEqual([1, 0])
  stayAwakeFor(files, false)
  vi.advanceTimersByTime(3_600_000)
  expect(calls()).toEqual([1, 1])
  stayAwakeFor(recording, true)
  expect(calls()).toEqual([2, 1])
})
