/*
 * Exercises the dev tools modal through its buttons, with a bridge that gives set answers and
 * records the calls. The first test runs on fake timers and checks which CLI tests are asked for,
 * and in what order. The second lets the welcome reset fail and then succeed, and reads the store
 * and localStorage to see how far the chain got.
 */
import { initConfig } from '@renderer/config/config'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { refuse } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { press } from '@renderer/testing/screen'
import '@renderer/testing/texts'
import { sendError } from '@renderer/utils/notification'
import type { BenchmarkReport } from '@shared/benchmark/report'
import { act, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { DevToolsModal } from './dev-tools-modal'

vi.mock('@renderer/utils/notification')

beforeAll(async () => {
  installBridge()
  await initConfig()
})
afterEach(() => vi.useRealTimers())

test('a test waits for those before it and for its countdown, which only another test stops', async () => {
  vi.useFakeTimers()
  const answer = { success: true, output: 'TRUE', duration: 1 }
  const bridge = installBridge({ 'devTools.runCliTest': () => answer })
  const asked = () => bridge.callsTo('devTools.runCliTest').flat()
  const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  const { rerender } = render(<DevToolsModal open onOpenChange={() => {}} />)
  expect(screen.getByRole('button', { name: 'Run: Text cursor' })).toHaveProperty('disabled', true)
  await press('Run: HTTP client')

  await press('Run: Text cursor')
  // Three seconds are counted down: after 2000 ms one is left, and the last 1000 ms pass with the
  // modal closed, which must not cancel the test.
  await wait(2000)
  expect(screen.getByRole('timer').textContent).toBe('1s...')
  rerender(<DevToolsModal open={false} onOpenChange={() => {}} />)
  await wait(1000)
  expect(asked()).toEqual(['cli_http_client', 'cli_cursor_is_present'])

  rerender(<DevToolsModal open onOpenChange={() => {}} />)
  await press('Run: Cursor position')
  await press('Run: HTTP client')
  // Longer than the three-second countdown, so a surviving Cursor position test would show up
  // here; slice(2) skips the two calls already checked.
  await wait(5000)
  expect(asked().slice(2)).toEqual(['cli_http_client'])
})

test('a reset of all records goes as far as it can, and says why it ended', async () => {
  const bridge = installBridge({ 'devTools.resetWelcomeState': refuse('locked') })
  usePerformanceStore.setState({ latestReport: {} as BenchmarkReport })
  localStorage.setItem('watch-rules-banner-dismissed', 'true')
  render(<DevToolsModal open onOpenChange={() => {}} />)
  await press('Reset', 'tab')
  await press('Reset all')
  expect(sendError).toHaveBeenCalledWith('locked')
  // The report is cleared before the refused welcome step and the banner key after it, so the
  // first is gone while the second stays.
  expect([usePerformanceStore.getState().latestReport, { ...localStorage }]).toEqual([
    null,
    { 'watch-rules-banner-dismissed': 'true' },
  ])
  bridge.answers['devTools.resetWelcomeState'] = () => {}
  await press('Reset all')
  expect({ ...localStorage }).toEqual({})
})
