/*
 * Defines what a self-test is, a function that gives an outcome, and the small builders that the
 * tests use for their outcomes.
 */
import { isExecFailed } from '@main/dictation/cli/output-texts'
import type { TestOutcome } from '@shared/devtools/self-tests'
import { parseRecord } from '@shared/utils/parse-record'

export type Routine = () => TestOutcome | Promise<TestOutcome>

export const passed = (output: string): TestOutcome => ({ success: true, output })
export const failed = (error: string, output = ''): TestOutcome => ({ success: false, output, error })
export const passedWith = (record: object) => passed(JSON.stringify(record, null, 2))

/** The helper answers in plain words, or in a record that tells whether it worked. */
export function readHelperAnswer(raw: string): TestOutcome {
  if (isExecFailed(raw)) return failed(raw)
  const answer = parseRecord(raw)
  // A plain word is a valid answer whatever it says: "FALSE" passes, because the helper did reply
  // to the question.
  if (!answer) return passed(raw)
  const hasWorked = answer.status === 'success' || Boolean(answer.success)
  // An empty output falls back to the raw answer.
  return hasWorked ? passed(String(answer.output || raw)) : failed(String(answer.error || 'Command failed'))
}
