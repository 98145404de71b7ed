/*
 * Turns a stored transcript into a summary of at most 20 characters and saves it through the
 * database bridge. The dispatch after a transcription starts the shared task if its switch is on;
 * the task checks the switch again, loads the media, marks it as running in the AI store, asks the
 * provider and writes the result. Errors thrown on the way become a failed outcome, so callers
 * look at `success` instead of catching.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { observeOperation } from '@renderer/services/log'
import { answerText } from '@shared/ai/reasoning'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { displayedSegments } from '@shared/types/records'
import { AiTaskType, useAiStore } from '../ai.store'

const MAX_INPUT_LENGTH = 200
const MAX_OUTPUT_LENGTH = 20
const ATTEMPTS = 2
const RETRY_DELAY_MS = 1000
/** A word is cut off whole where that costs no more than a fifth of the room. */
const EARLIEST_WORD_END = 0.8 * MAX_OUTPUT_LENGTH

export type SummaryOutcome = { success: true; result: string } | { success: false; error: string }

const failed = (error: string): SummaryOutcome => ({ success: false, error })

/**
 * Prefers the last word end past index 16. 'a summary of words that goes on' is first cut to 'a
 * summary of words t', whose last space is at 18, so 'a summary of words' remains. With no space,
 * or an earlier one, the hard cut at 20 stays.
 */
export function shorten(answer: string): string {
  const text = answer.trim()
  if (text.length <= MAX_OUTPUT_LENGTH) return text
  const cut = text.slice(0, MAX_OUTPUT_LENGTH)
  const wordEnd = cut.lastIndexOf(' ')
  return wordEnd > EARLIEST_WORD_END ? cut.slice(0, wordEnd) : cut
}

async function summarize(transcript: string): Promise<string> {
  const { provider } = AiServiceProvider.shared
  if (!provider) throw new Error('No AI service provider available')
  const template = i18nT(I18nKey.prompts.aiTasks.autoSummary, { MAX_OUTPUT_LENGTH })
  const content = `${template}\n\n${transcript.trim().slice(0, MAX_INPUT_LENGTH)}`
  // Ends by returning or by the throw after the second failure, so there is one wait at most, of
  // 1000 ms. An empty answer does not throw and is not retried.
  for (let attempt = 1; ; attempt++) {
    try {
      return shorten(answerText(await provider.simpleChat([{ role: 'user', content }])))
    } catch (error) {
      if (attempt === ATTEMPTS) throw error
      await new Promise((resolve) => setTimeout(resolve, attempt * RETRY_DELAY_MS))
    }
  }
}

/**
 * Gives a media a summary of a few words. Its switch is off in every window and nothing turns it on, since the note
 * list already shows how a transcript begins.
 */
export class AiSummaryTask {
  static readonly shared = new AiSummaryTask()

  isEnabled(): boolean {
    return useAiStore.getState().aiTasks[AiTaskType.AutoSummary].enabled
  }

  /** Never rejects. */
  runTask(mediaId: number, isForce = false): Promise<SummaryOutcome> {
    return observeOperation({
      event: 'ai.summary.run-task',
      context: { mediaId, isForce },
      handler: async (operation) => {
        // Catching here lets `operation.end` run for rejected runs too.
        const outcome = await this.run(mediaId, isForce).catch((error) => failed(tryGetErrorMessage(error)))
        const error = outcome.success ? undefined : outcome.error
        operation.end({ status: outcome.success ? 'success' : 'fail', extra: { error } })
        return outcome
      },
    })
  }

  private async run(mediaId: number, isForce: boolean): Promise<SummaryOutcome> {
    const { aiTasks } = useAiStore.getState()
    const isRunning = aiTasks[AiTaskType.AutoSummary].runningStatus[mediaId]
    if (!this.isEnabled() || isRunning) return failed('Task cannot run - already processing or disabled')
    const { currentRunHistory, summary } = await ipcDB.media.getOne(mediaId)
    const segments = currentRunHistory ? displayedSegments(currentRunHistory) : []
    const transcript = segments.map(({ text }) => text).join('\n')
    if (!transcript.trim()) return failed('No valid transcript text found')
    // Comes after the transcript check, so a media without text fails even if it has a summary.
    if (!isForce && summary.trim()) return { success: true, result: summary }
    this.setRunningStatus(mediaId, true)
    try {
      const result = await summarize(transcript)
      // An answer may be empty once its reasoning is removed; it must not overwrite the stored
      // summary.
      if (!result) return failed('AI generation failed')
      await ipcDB.media.updateSummaryDirect(mediaId, result)
      return { success: true, result }
    } finally {
      // Runs after a return and a throw alike. A mark left at true would make later runs for this
      // media refuse at the check above.
      this.setRunningStatus(mediaId, false)
    }
  }

  private setRunningStatus(mediaId: number, isRunning: boolean): void {
    const { setAiTask } = useAiStore.getState().actions
    setAiTask(AiTaskType.AutoSummary, { runningStatus: { [mediaId]: isRunning } })
  }
}

/** After each transcription that has been stored. It is not waited for. */
export function dispatchAutoSummary(mediaId: number): void {
  if (AiSummaryTask.shared.isEnabled()) void AiSummaryTask.shared.runTask(mediaId)
}
