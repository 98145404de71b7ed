import { QmButton } from '@renderer/components/button/qm-button'
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { type SelfTestId, TEST_SUITES, TestSuiteType } from '@shared/devtools/self-tests'
import { I18nKey } from '@shared/i18n/keys'
import { Check, Circle, CircleCheck, CircleX, Clock, LoaderCircle, Play } from 'lucide-react'
import { OutputText } from '../output-text'
import { missingTests, PASSED, type SelfTest, TEST_GROUPS, type TestTexts, testOf } from './self-tests'
import type { SelfTests } from './use-self-tests'

const texts = I18nKey.devTools.tests
const { run: runLabel } = I18nKey.devTools

function OutcomeMark({ text }: { text?: string }) {
  const t = useI18n()
  if (!text) return null
  const hasPassed = text.startsWith(PASSED)
  const Mark = hasPassed ? CircleCheck : CircleX
  return (
    <Mark
      role="img"
      size={18}
      aria-label={t(hasPassed ? texts.passed : texts.failed)}
      className={cn('shrink-0', hasPassed ? 'text-success' : 'text-destructive')}
    />
  )
}

function TestCard({ test, tests }: { test: SelfTest; tests: SelfTests }) {
  const t = useI18n()
  const missing = missingTests(test, tests.results)
  const seconds = tests.waiting?.id === test.id ? tests.waiting.seconds : undefined
  const names = (keys: readonly string[]) => keys.map((key) => t(key)).join(', ')
  return (
    <li
      data-testid={`self-test-${test.id}`}
      className={cn('flex items-center gap-4 rounded-lg border px-3.5 py-2.5', tests.results[test.id] && 'bg-muted/50')}
    >
      <div className="min-w-0 flex-1">
        <p className="font-medium text-sm">{t(test.label)}</p>
        <p className="text-muted-foreground text-xs">{t(test.description)}</p>
        {(test.prerequisites.length > 0 || missing.length > 0) && (
          <div className="mt-1.5 flex flex-wrap gap-1.5">
            {test.prerequisites.length > 0 && (
              <Badge variant="secondary" className="whitespace-normal">
                {t(texts.prerequisites, { prerequisites: names(test.prerequisites) })}
              </Badge>
            )}
            {missing.length > 0 && (
              <Badge variant="amber" className="whitespace-normal">
                {t(texts.mustPassFirst, { tests: names(missing.map(({ label }) => label)) })}
              </Badge>
            )}
          </div>
        )}
      </div>
      <OutcomeMark text={tests.results[test.id]} />
      {seconds ? (
        <span role="timer" className="flex items-center gap-1.5 text-primary text-sm tabular-nums">
          <Clock size={14} />
          {t(texts.secondsLeft, { seconds })}
        </span>
      ) : (
        <QmButton
          size="sm"
          variant="outline"
          label={runLabel}
          aria-label={`${t(runLabel)}: ${t(test.label)}`}
          leftSection={<Play size={14} />}
          loading={tests.running.includes(test.id)}
          disabled={missing.length > 0}
          onClick={() => tests.start(test)}
        />
      )}
    </li>
  )
}

function Results({ ids, results }: { ids: readonly SelfTestId[]; results: TestTexts }) {
  const t = useI18n()
  const blocks = ids.flatMap((id) => (results[id] ? [`[${t(testOf(id).label)}]\n${results[id]}`] : []))
  if (blocks.length === 0) return null
  return (
    <section className="space-y-1.5">
      <h3 className="font-medium text-sm">{t(texts.results)}</h3>
      <OutputText label={t(texts.results)} text={blocks.join('\n\n')} />
    </section>
  )
}

function SuiteSteps({ ids, position }: { ids: readonly SelfTestId[]; position: number }) {
  const t = useI18n()
  return (
    <ol className="space-y-1 text-xs">
      {ids.map((id, index) => {
        const isRunning = index === position
        const Mark = isRunning ? LoaderCircle : index < position ? Check : Circle
        return (
          <li
            key={id}
            aria-current={isRunning ? 'step' : undefined}
            className={cn('flex items-center gap-2', isRunning ? 'text-primary' : 'text-muted-foreground')}
          >
            <Mark size={12} className={cn(isRunning && 'animate-spin')} />
            {t(testOf(id).label)}
          </li>
        )
      })}
    </ol>
  )
}

function Suites({ suite, runSuite }: SelfTests) {
  const t = useI18n()
  return (
    <>
      {suite && !suite.isRunning && (
        <p role="status" className="rounded-lg bg-success/10 px-3.5 py-2 text-sm">
          {t(texts.suiteDone)}
        </p>
      )}
      {Object.values(TestSuiteType).map((id) => {
        const ids = TEST_SUITES[id]
        const isThis = suite?.id === id
        return (
          <section key={id} data-testid={`self-test-suite-${id}`} className="space-y-3 rounded-lg border px-3.5 py-3">
            <div className="flex items-center gap-4">
              <div className="min-w-0 flex-1">
                <h3 className="font-medium text-sm">{t(texts.suites[id].name)}</h3>
                <p className="text-muted-foreground text-xs">{t(texts.suites[id].description)}</p>
              </div>
              <QmButton
                size="sm"
                variant="outline"
                label={isThis && suite.isRunning ? texts.suiteRunning : texts.runSuite}
                aria-label={`${t(texts.runSuite)}: ${t(texts.suites[id].name)}`}
                leftSection={<Play size={14} />}
                loading={isThis && suite.isRunning}
                disabled={!isThis && suite?.isRunning}
                onClick={() => void runSuite(id)}
              />
            </div>
            {isThis && suite.isRunning && <SuiteSteps ids={ids} position={suite.position} />}
            {isThis && !suite.isRunning && <Results ids={ids} results={suite.results} />}
          </section>
        )
      })}
    </>
  )
}

/** Runs the self-tests one by one, or in suites. */
export function TestRunner({ tests }: { tests: SelfTests }) {
  const t = useI18n()
  const entries = TEST_GROUPS.find(({ value }) => value === tests.group)?.tests ?? []
  return (
    <div className="space-y-4">
      <QmSegmentedControl
        label={I18nKey.devTools.tabs.tests}
        hideLabel
        data={TEST_GROUPS.map(({ value, label }) => ({ value, label: t(label) }))}
        value={tests.group}
        onChange={tests.chooseGroup}
      />
      {tests.group === 'suites' ? (
        <Suites {...tests} />
      ) : (
        <>
          <ul className="space-y-2">
            {entries.map((test) => (
              <TestCard key={test.id} test={test} tests={tests} />
            ))}
          </ul>
          <Results ids={entries.map(({ id }) => id)} results={tests.results} />
        </>
      )}
    </div>
  )
}
