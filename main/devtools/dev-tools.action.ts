/*
 * Offers in one object the self-tests, the permissions and the debug switches. Tests go to the
 * runners, by kind or by suite. A switch first makes its change and then answers with the whole
 * debug state, read again, so that a caller need not ask for it separately. Resetting the welcome
 * is the one operation here that writes to the configuration.
 */
import { configStore } from '@main/core/config-store'
import { getMainWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { runtimeDebugState } from '@main/core/runtime-debug-state'
import { windowsAction } from '@main/windows/windows.action'
import type { CaptureEngineOverride, RuntimeDebugState } from '@shared/devtools/diagnostics'
import type { TestOutcome } from '@shared/devtools/self-tests'
import { openPermissionSettings, readPermissions } from './permissions'
import { runTest, runTestOfKind, runTestSuite, TEST_KINDS } from './self-tests/run-tests'

/** Self-tests and switches for those who work on the application. No operation that runs a test ever rejects. */
export class DevToolsAction {
  runCliTest = (testId: string) => runTestOfKind(TEST_KINDS.cli, testId)
  runDictationTest = (testId: string) => runTestOfKind(TEST_KINDS.dictation, testId)
  runWatchTest = (testId: string) => runTestOfKind(TEST_KINDS.watch, testId)
  runRealtimeTest = (testId: string) => runTestOfKind(TEST_KINDS.realtime, testId)
  /**
   * Inside the arrow the bare name means the imported function, not this field, so it does not
   * call itself. The same holds for `openPermissionSettings` below.
   */
  runTestSuite = (suiteId: string) => runTestSuite(suiteId)

  async runTest(testId: string): Promise<TestOutcome> {
    // The runner's `duration` is taken off, so callers get only the rest of the outcome.
    const { duration, ...outcome } = await runTest(testId)
    return outcome
  }

  getPermissionDebugState = (browser: string) => readPermissions(browser)
  openPermissionSettings = (target: string) => openPermissionSettings(target)

  getRuntimeDebugState(): RuntimeDebugState {
    // Without a main window its tools count as closed.
    const mainWindowDevToolsOpened = getMainWindow()?.page.isDevToolsOpened() ?? false
    // Later keys win, so what the window itself says holds over any value of that name in the
    // stored state.
    return { sessionScoped: true, ...runtimeDebugState.getState(), mainWindowDevToolsOpened }
  }

  setSqlQueryLoggingEnabled(enabled: boolean): RuntimeDebugState {
    runtimeDebugState.setSqlLogsEnabled(enabled)
    return this.getRuntimeDebugState()
  }

  async toggleMainWindowDevTools(): Promise<RuntimeDebugState> {
    // Awaited, so that the state is not read before the toggle is done.
    await windowsAction.toggleDevTools()
    return this.getRuntimeDebugState()
  }

  /** Without a strategy, sessions use the configured one again. */
  setAsrModeOverride(strategyId?: string): RuntimeDebugState {
    // An empty text counts as no strategy, too.
    runtimeDebugState.setAsrModeOverride(strategyId || undefined)
    return this.getRuntimeDebugState()
  }

  setVadPerSegment(enabled: boolean): RuntimeDebugState {
    runtimeDebugState.setVadPerSegment(enabled)
    return this.getRuntimeDebugState()
  }

  setCaptureEngineOverride(override: CaptureEngineOverride): RuntimeDebugState {
    runtimeDebugState.setCaptureEngineOverride(override)
    return this.getRuntimeDebugState()
  }

  /** The next start greets the user like the first one. */
  resetWelcomeState(): void {
    configStore.init()
    configStore.setValue('hasSeenWelcome', undefined)
    configStore.setValue('lastSeenVersion', undefined)
    OBS_LOGGER.info({ event: 'devtools.reset-welcome-state', message: 'Welcome state reset' })
  }
}

export const devToolsAction = new DevToolsAction()
