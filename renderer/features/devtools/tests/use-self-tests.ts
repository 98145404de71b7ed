import { type SelfTestId, TEST_SUITES, type TestSuiteType } from '@shared/devtools/self-tests'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useEffect, useRef, useState } from 'react'
import { FAILED, type SelfTest, type TestGroupId, type TestTexts, testOf } from './self-tests'

interface SuiteRun {
  id: TestSuiteType
  isRunning: boolean
  /** The place of the running test, from 0. */
  position: number
  results: TestTexts
}

const runToText = ({ execute }: SelfTest) => execute().catch((error) => `${FAILED} Error: ${tryGetErrorMessage(error)}`)

/** Lives as long as the main window: a closed dialog stops no test, and finds the results when it opens again. */
export function useSelfTests() {
  const [group, setGroup] = useState<TestGroupId>('cli')
  const [results, setResults] = useState<TestTexts>({})
  const [running, setRunning] = useState<SelfTestId[]>([])
  const [waiting, setWaiting] = useState<{ id: SelfTestId; seconds: number }>()
  const [suite, setSuite] = useState<SuiteRun>()
  const timer = useRef<ReturnType<typeof setInterval>>(undefined)
  useEffect(() => () => clearInterval(timer.current), [])

  async function run(test: SelfTest): Promise<void> {
    setRunning((ids) => [...ids, test.id])
    const text = await runToText(test)
    setResults((texts) => ({ ...texts, [test.id]: text }))
    setRunning((ids) => ids.toSpliced(ids.indexOf(test.id), 1))
  }

  /** A test that still waits for its countdown is dropped. */
  function start(test: SelfTest): void {
    clearInterval(timer.current)
    setWaiting(undefined)
    if (test.countdown === 0) return void run(test)
    let seconds = test.countdown
    setWaiting({ id: test.id, seconds })
    timer.current = setInterval(() => {
      seconds -= 1
      if (seconds > 0) return setWaiting({ id: test.id, seconds })
      clearInterval(timer.current)
      setWaiting(undefined)
      void run(test)
    }, 1000)
  }

  /** Without countdowns, and whatever the tests depend on. */
  async function runSuite(id: TestSuiteType): Promise<void> {
    let texts: TestTexts = {}
    for (const [position, testId] of TEST_SUITES[id].entries()) {
      setSuite({ id, isRunning: true, position, results: texts })
      texts = { ...texts, [testId]: await runToText(testOf(testId)) }
    }
    setSuite({ id, isRunning: false, position: TEST_SUITES[id].length, results: texts })
  }

  function chooseGroup(chosen: TestGroupId): void {
    if (group === 'suites' && !suite?.isRunning) setSuite(undefined)
    setGroup(chosen)
  }

  return { group, chooseGroup, results, running, waiting, start, suite, runSuite }
}

export type SelfTests = ReturnType<typeof useSelfTests>
