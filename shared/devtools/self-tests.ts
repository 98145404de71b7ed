/** The self-tests of the developer's tools. An id begins with its kind. */

export enum CliTestType {
  HttpClientAvailable = 'cli_http_client',
  CursorIsPresent = 'cli_cursor_is_present',
  CursorPosition = 'cli_cursor_position',
  FocusedWindow = 'cli_focused_window',
  KeyboardInput = 'cli_keyboard_input',
  DictationStart = 'cli_dictation_start',
}

export enum DictationTestType {
  SystemState = 'dictation_system_state',
  Start = 'dictation_start',
  Stop = 'dictation_stop',
  ExecStart = 'dictation_exec_start',
  SendText = 'dictation_send_text',
  ShowWindow = 'dictation_show_window',
  CloseWindow = 'dictation_close_window',
  OpenDevTools = 'dictation_open_devtools',
  WarmupState = 'dictation_warmup_state',
  PermissionCheck = 'dictation_permission_check',
}

export enum RealtimeTestType {
  OpenGlobalRealtimeWindow = 'realtime_open_global_window',
}

export enum WatchTestType {
  ServiceState = 'watch_service_state',
}

export type SelfTestId = CliTestType | DictationTestType | RealtimeTestType | WatchTestType

export enum TestSuiteType {
  CliBasic = 'cli_basic',
  DictationBasic = 'dictation_basic',
}

/** In the order in which they run. */
export const TEST_SUITES: Readonly<Record<TestSuiteType, readonly SelfTestId[]>> = {
  [TestSuiteType.CliBasic]: [
    CliTestType.HttpClientAvailable,
    CliTestType.CursorIsPresent,
    CliTestType.CursorPosition,
    CliTestType.FocusedWindow,
  ],
  [TestSuiteType.DictationBasic]: [DictationTestType.SystemState, DictationTestType.Start, DictationTestType.Stop],
}

export interface TestOutcome {
  success: boolean
  /** For people to read; it may have several lines. */
  output: string
  /** May be a translation key. Absent when the test has passed. */
  error?: string
}

export interface TestRunResult extends TestOutcome {
  /** Milliseconds; 0 when the test threw an error or took too long. */
  duration: number
}

export interface TestSuiteEntry extends TestRunResult {
  testId: SelfTestId
}

export interface TestSuiteResult {
  success: boolean
  total: number
  passed: number
  failed: number
  totalDuration: number
  results: TestSuiteEntry[]
  /** Only for a suite that there is not. */
  error?: string
}
