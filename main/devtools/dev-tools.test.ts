/*
 * Checks how a helper answer becomes an outcome, how the test runner copes with a missing or
 * silent helper, and that a debug switch reaches the arguments of the next whisper run. The tests
 * work on shared singletons, so spies and fake timers are undone after each one.
 */
import { CliAction } from '@main/dictation/cli/cli.action'
import { buildArgs } from '@main/engines/whisper/run-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { TestSuiteType } from '@shared/devtools/self-tests'
import { afterEach, expect, test, vi } from 'vitest'
import { devToolsAction } from './dev-tools.action'
import { readHelperAnswer } from './self-tests/outcome'

vi.mock('@platform', () => import('@platform/testing'))

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each([
  ['FALSE', true, 'FALSE'],
  ['ERROR: no display', false, 'ERROR: no display'],
  ['{"status":"success","output":"done"}', true, 'done'],
  ['{"success":false}', false, 'Command failed'],
])('the helper answers %s', (raw, success, text) => {
  // The expected text sits under output on success and under error on failure, so the key is
  // computed from the flag.
  expect(readHelperAnswer(raw)).toMatchObject({ success, [success ? 'output' : 'error']: text })
})

test('without a helper every test of its suite fails, and one that never answers is given up', async () => {
  const getClient = vi.spyOn(CliAction.shared, 'getHttpClient').mockResolvedValue(undefined)
  const suite = await devToolsAction.runTestSuite(TestSuiteType.CliBasic)
  expect(suite).toMatchObject({ success: false, total: 4, passed: 0, failed: 4 })
  // The set folds four equal errors into one, which shows that no test failed for another reason.
  expect(new Set(suite.results.map(({ error }) => error))).toEqual(new Set(['HTTP client not available']))

  vi.useFakeTimers()
  // This promise never settles, so only the timeout can end the run. The fake clock must be in
  // place before the run sets its timer.
  getClient.mockReturnValue(new Promise(() => {}))
  const stuck = devToolsAction.runCliTest('cli_http_client')
  await vi.advanceTimersByTimeAsync(10_000)
  const error = 'Test "cli_http_client" timed out after 10000ms'
  expect(await stuck).toEqual({ success: false, output: '', error, duration: 0 })
})

test('voice detection per segment reaches the next whisper run', () => {
  // The arguments are built afresh on each call, so the same parameters show the switch before and
  // after.
  const argsOfNextRun = () => buildArgs({ ...defaultWhisperParams, vadMode: 'energy' }, 'a.wav')
  expect(argsOfNextRun()).not.toContain('--vad-per-segment')
  expect(devToolsAction.setVadPerSegment(true).vadPerSegment).toBe(true)
  expect(argsOfNextRun()).toContain('--vad-per-segment')
})
