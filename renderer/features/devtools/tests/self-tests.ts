import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import {
  CliTestType as Cli,
  DictationTestType as Dictation,
  RealtimeTestType,
  type SelfTestId,
  type TestOutcome,
  type TestRunResult,
  WatchTestType,
} from '@shared/devtools/self-tests'
import { I18nKey } from '@shared/i18n/keys'

const { groups, entries, helperRunning } = I18nKey.devTools.tests

export interface SelfTest {
  id: SelfTestId
  label: string
  description: string
  /** Seconds for the developer to put the cursor where the test needs it. */
  countdown: number
  /** These must have passed before. They may belong to another group. */
  dependsOn: readonly SelfTestId[]
  /** What only the developer can see to. */
  prerequisites: readonly string[]
  /** Answers the text to show, which begins with PASSED or with FAILED. */
  execute(): Promise<string>
}

export const PASSED = '✅'
export const FAILED = '❌'

function describeOutcome({ success, output: raw, error }: TestOutcome): string {
  const output = raw.trim()
  if (success) return `${PASSED}${output.includes('\n') ? '\n' : ' '}${output}`
  const reason = `${FAILED} ${i18nT(error || 'Failed')}`
  return output ? `${reason}\n${output}` : reason
}

type Extras = Partial<Pick<SelfTest, 'countdown' | 'dependsOn' | 'prerequisites'>>

const testsOf =
  (run: (id: string) => Promise<TestRunResult>) =>
  (...list: [id: SelfTestId, extras?: Extras][]): SelfTest[] =>
    list.map(([id, extras]) => ({
      id,
      ...entries[id],
      countdown: 0,
      dependsOn: [],
      prerequisites: [],
      ...extras,
      execute: async () => describeOutcome(await run(id)),
    }))

const cliTests = testsOf((id) => ipcAction.devTools.runCliTest(id))(
  [Cli.HttpClientAvailable, { prerequisites: [helperRunning] }],
  [Cli.CursorIsPresent, { countdown: 3, dependsOn: [Cli.HttpClientAvailable] }],
  [Cli.CursorPosition, { countdown: 3, dependsOn: [Cli.HttpClientAvailable] }],
  [Cli.FocusedWindow, { countdown: 3, dependsOn: [Cli.HttpClientAvailable] }],
  [Cli.KeyboardInput, { countdown: 3, dependsOn: [Cli.HttpClientAvailable, Cli.FocusedWindow] }],
  [Cli.DictationStart, { countdown: 3, dependsOn: [Cli.HttpClientAvailable] }],
)

const dictationTests = testsOf((id) => ipcAction.devTools.runDictationTest(id))(
  [Dictation.PermissionCheck],
  [Dictation.WarmupState],
  [Dictation.SystemState, { dependsOn: [Dictation.PermissionCheck] }],
  [Dictation.Start, { dependsOn: [Dictation.PermissionCheck, Dictation.SystemState] }],
  [Dictation.ShowWindow, { countdown: 3, dependsOn: [Dictation.Start] }],
  [Dictation.OpenDevTools, { dependsOn: [Dictation.ShowWindow] }],
  [Dictation.CloseWindow, { countdown: 3, dependsOn: [Dictation.ShowWindow] }],
  [Dictation.Stop, { dependsOn: [Dictation.SystemState] }],
  [Dictation.ExecStart, { countdown: 3, dependsOn: [Cli.HttpClientAvailable] }],
  [Dictation.SendText, { countdown: 3, dependsOn: [Dictation.Start] }],
)

const realtimeTests = testsOf((id) => ipcAction.devTools.runRealtimeTest(id))([
  RealtimeTestType.OpenGlobalRealtimeWindow,
])

const watchTests = testsOf((id) => ipcAction.devTools.runWatchTest(id))([WatchTestType.ServiceState])

export const TEST_GROUPS = [
  { value: 'cli', label: groups.cli, tests: cliTests },
  { value: 'dictation', label: groups.dictation, tests: dictationTests },
  { value: 'realtime', label: groups.realtime, tests: realtimeTests },
  { value: 'watch', label: groups.watch, tests: watchTests },
  { value: 'suites', label: groups.suites, tests: [] },
] as const

export type TestGroupId = (typeof TEST_GROUPS)[number]['value']

const allTests = new Map(TEST_GROUPS.flatMap(({ tests }) => tests).map((test) => [test.id, test]))

export function testOf(id: SelfTestId): SelfTest {
  const test = allTests.get(id)
  if (!test) throw new Error(`Unknown self-test: ${id}`)
  return test
}

export type TestTexts = Partial<Record<SelfTestId, string>>

/** The tests that must pass before this one may run. */
export const missingTests = ({ dependsOn }: SelfTest, results: TestTexts): SelfTest[] =>
  dependsOn.filter((id) => !results[id]?.startsWith(PASSED)).map(testOf)
