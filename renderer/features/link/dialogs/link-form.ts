import { useTranscribeFormFields } from '@renderer/features/transcribe/fields/use-form-fields'
import { useModelOptions } from '@renderer/features/transcribe/options/model-options'
import { buildDefaultFileTranscribeFormValuesFromSettings } from '@renderer/features/transcribe/values/default-values'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { assembleFileTranscribeRunHistoryParams } from '@renderer/features/transcribe/values/run-params'
import type { LinkTranscriptionTask } from '@shared/link/task'
import type { TranscribeParams } from '@shared/types/whisper'
import { getTaskDisplayTitle, resolveTaskDisplayDuration } from '../task/display-values'

/** Seconds; 0 while the link has not told. */
export const durationOf = ({ recognition }: LinkTranscriptionTask): number =>
  resolveTaskDisplayDuration({ recognitionDuration: recognition?.duration })

/** The range starts as [0, 0], the whole file: what a site says of the length may be wrong, or come later. */
export const fileFactsOf = (task: LinkTranscriptionTask) => ({
  filePath: task.downloadedFilePath ?? '',
  fileName: getTaskDisplayTitle(task),
  duration: 0,
})

export const defaultsOf = (task: LinkTranscriptionTask) =>
  buildDefaultFileTranscribeFormValuesFromSettings(fileFactsOf(task))

export function useLinkFormFields(task?: LinkTranscriptionTask) {
  const fileDuration = task ? durationOf(task) : 0
  const fields = useTranscribeFormFields({
    hideFile: true,
    hideName: true,
    hideTimeRange: fileDuration === 0,
    fileDuration,
  })
  return { fields, hasAnyModelOptions: useModelOptions(true).availableModelCount > 0 }
}

/** A range that was not moved, or was moved back, stays the whole file to its last word. */
export function runParamsOf(values: TranscribeFormValues, task: LinkTranscriptionTask): TranscribeParams {
  const [start, length] = values.offsetRange ?? [0, 0]
  const isWhole = !values.isOffset || (start === 0 && length >= durationOf(task))
  return assembleFileTranscribeRunHistoryParams(isWhole ? { ...values, offsetRange: [0, 0] } : values)
}
