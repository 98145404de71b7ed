/*
 * Runs self-tests by their id, singly or as a suite. The prefix of the id picks the kind, the kind
 * supplies the routines and the time limit, and the run is observed and timed. Failures, timeouts
 * and unknown ids all end as results, so a suite carries on after a bad test and counts it.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { watchAction } from '@main/watch/watch.action'
import { watchService } from '@main/watch/watch.service'
import { windowsAction } from '@main/windows/windows.action'
import {
  RealtimeTestType,
  type SelfTestId,
  TEST_SUITES,
  type TestOutcome,
  type TestRunResult,
  type TestSuiteEntry,
  type TestSuiteResult,
  type TestSuiteType,
  WatchTestType,
} from '@shared/devtools/self-tests'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Windows } from '@shared/types/windows'
import { withTimeout } from '@shared/utils/with-timeout'
import { DICTATION_TESTS } from './dictation-tests'
import { HELPER_TESTS } from './helper-tests'
import { failed, passed, passedWith, type Routine } from './outcome'

const DEFAULT_TEST_TIMEOUT = 10_000
/** Dictation may have to bring up a window first. */
const DICTATION_TEST_TIMEOUT = 30_000

async function testGlobalRealtimeWindow() {
  return (await windowsAction.showChildWindow(Windows.GlobalRealtimeWindow))
    ? passed('Global realtime window opened')
    : failed('Failed to open global realtime window')
}

async function testWatchService() {
  const state = { ...watchService.getState(), runningTasks: await watchAction.getRunningTasksCount() }
  // The state is reported only when the service runs; otherwise the error alone tells what is
  // wrong.
  return state.isRunning ? passedWith(state) : failed('The watch service is not running')
}

interface TestKind {
  name: string
  prefix: string
  routines: Partial<Record<string, Routine>>
  timeoutMs: number
}

/**
 * The prefixes must not overlap, because the first kind whose prefix fits an id is taken. The keys
 * serve as names for callers and play no part in that search.
 */
export const TEST_KINDS = {
  cli: { name: 'CLI', prefix: 'cli_', routines: HELPER_TESTS, timeoutMs: DEFAULT_TEST_TIMEOUT },
  dictation: {
    name: 'dictation',
    prefix: 'dictation_',
    routines: DICTATION_TESTS,
    timeoutMs: DICTATION_TEST_TIMEOUT,
  },
  watch: {
    name: 'watch',
    prefix: 'watch_',
    routines: { [WatchTestType.ServiceState]: testWatchService },
    timeoutMs: DEFAULT_TEST_TIMEOUT,
  },
  realtime: {
    name: 'realtime',
    prefix: 'realtime_',
    routines: { [RealtimeTestType.OpenGlobalRealtimeWindow]: testGlobalRealtimeWindow },
    timeoutMs: DEFAULT_TEST_TIMEOUT,
  },
} satisfies Record<string, TestKind>

/** A test that takes too long goes on unseen: what it switches on stays on. Never rejects. */
export async function runTestOfKind({ name, routines, timeoutMs }: TestKind, testId: string): Promise<TestRunResult> {
  // Only own keys count, so an id such as "constructor" does not fetch an inherited function.
  const routine = Object.hasOwn(routines, testId) ? routines[testId] : undefined
  const startedAt = Date.now()
  try {
    return await observeOperation({
      event: 'devtools.test.execute',
      context: { testId, timeoutMs },
      handler: async (collector) => {
        // Calling the routine inside then turns a synchronous throw into a rejection, and lets
        // plain and promised outcomes take the same path. An unknown id has no routine and becomes
        // a failed outcome here.
        const work = Promise.resolve().then(() => routine?.() ?? failed(`Unknown ${name} test: ${testId}`))
        const { timedOut, result } = await withTimeout<TestOutcome>(work, timeoutMs)
        // Throwing makes the observed operation fail as well. The catch below turns the error into
        // a result with a duration of 0.
        if (timedOut) throw new Error(`Test "${testId}" timed out after ${timeoutMs}ms`)
        const duration = Date.now() - startedAt
        // Success here means that the routine ran to its end. Its outcome may still be a failure,
        // and that is carried in the result.
        collector.end({ status: 'success', message: 'Test executed', context: { durationMs: duration } })
        return { ...result, duration }
      },
    })
  } catch (error) {
    return { ...failed(tryGetErrorMessage(error)), duration: 0 }
  }
}

export async function runTest(testId: string): Promise<TestRunResult> {
  // An id that fits no prefix is answered without running anything. One with a known prefix but no
  // routine gets its error from the kind instead.
  const kind = Object.values(TEST_KINDS).find(({ prefix }) => testId.startsWith(prefix))
  return kind ? runTestOfKind(kind, testId) : { ...failed(`Unknown test type: ${testId}`), duration: 0 }
}

export async function runTestSuite(suiteId: string): Promise<TestSuiteResult> {
  // The suite id is an arbitrary string, so it is checked before the cast.
  const testIds: readonly SelfTestId[] = Object.hasOwn(TEST_SUITES, suiteId)
    ? TEST_SUITES[suiteId as TestSuiteType]
    : []
  const total = testIds.length
  // An unknown suite and an empty one are treated alike. Without this exit, zero failures would
  // count as success.
  if (total === 0) {
    const nothing = { total, passed: 0, failed: 0, totalDuration: 0, results: [] }
    return { success: false, ...nothing, error: `Unknown suite: ${suiteId}` }
  }
  const startedAt = Date.now()
  OBS_LOGGER.info({ event: 'devtools.suite.start', message: 'Suite started', context: { suiteId, total } })
  const results: TestSuiteEntry[] = []
  // One test at a time, in the listed order: tests share the helper and the dictation system, and
  // some build on what an earlier one switched on.
  for (const testId of testIds) {
    const result = await runTest(testId)
    results.push({ testId, ...result })
    const context = { suiteId, testId, duration: result.duration, error: result.error }
    if (result.success) OBS_LOGGER.info({ event: 'devtools.test.passed', message: 'Test passed', context })
    else OBS_LOGGER.error({ event: 'devtools.test.failed', message: 'Test failed', context })
  }
  const passedCount = results.filter(({ success }) => success).length
  // The total duration is measured by the clock, not summed. A test that times out after 10
  // seconds adds 10 seconds here, though its own duration says 0.
  const counts = { total, passed: passedCount, failed: total - passedCount, totalDuration: Date.now() - startedAt }
  OBS_LOGGER.info({ event: 'devtools.suite.completed', message: 'Suite completed', context: { suiteId, ...counts } })
  return { success: counts.failed === 0, ...counts, results }
}
