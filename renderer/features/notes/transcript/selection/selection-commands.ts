import { copyText } from '@renderer/features/notes/clipboard'
import { reportFailure } from '@renderer/features/notes/report-failure'
import { ipcDB } from '@renderer/ipc/db'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { TranscribeParams } from '@shared/types/whisper'
import { currentRun, runEditor } from '../editing/run-editor'
import { readShownSegments, readShownTranslation } from '../use-transcription'
import type { SelectionAnalysis } from './analyze-selection'
import { buildTranscriptionCopyText, withoutTimesAndBlankLines } from './copy-text'

/** Answers whether the menu has done its work and may go. */
export type SelectionCommand = (selection: SelectionAnalysis) => Promise<boolean>

export const copySelection: SelectionCommand = ({ text }) => copyText(withoutTimesAndBlankLines(text))

/** Copies what is on screen, also the rows of a running transcript and words that were typed a moment ago. */
export const copySelectedRows: SelectionCommand = async ({ segmentIndices }) => {
  await flushPendingSaves()
  const rows = { indices: segmentIndices.toSorted((a, b) => a - b), includeTranslation: true }
  return copyText(buildTranscriptionCopyText(readShownSegments(), readShownTranslation(), rows))
}

const promptsOf = (params: TranscribeParams) => ('prompts' in params && params.prompts) || []

/** A later run that starts from this run's parameters takes the prompts along. */
export const addSelectionToPrompt: SelectionCommand = async ({ text }) => {
  try {
    const run = currentRun()
    if (!run) throw new Error('There is no current run')
    const stored = await runEditor.rewrite(run, false, async () => {
      const { params } = await ipcDB.runHistory.getOne(run.id)
      return ipcDB.runHistory.updateParams(run.id, { prompts: [...promptsOf(params), text] })
    })
    // The parameters of an engine that takes no prompt are stored without it.
    if (promptsOf(stored.params).includes(text)) sendSuccess(I18nKey.transcription.addToPromptSuccess)
    else sendWarning(I18nKey.transcription.promptNotSupported)
  } catch (error) {
    reportFailure('transcript.addToPrompt', 'Failed to add to the prompt', error, () =>
      sendWarning(I18nKey.error.somethingWentWrong),
    )
  }
  return true
}
