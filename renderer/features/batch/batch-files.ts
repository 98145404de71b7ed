/*
 * Turns a checked file into a batch entry with its own transcription parameters, and copies
 * parameters between entries. The fields that identify a file are kept apart from those that may
 * be compared or copied.
 */
import { buildDefaultFileTranscribeFormValuesFromSettings } from '@renderer/features/transcribe/values/default-values'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import type { ValidFile } from './file-checks'

export interface BatchTranscribeFile extends ValidFile {
  id: string
  /** "error" when its parameters failed validation. */
  status: 'configured' | 'error'
  hasCustomParams: boolean
  params: TranscribeFormValues
}

/** These say which file is meant, not how it is transcribed. */
const FILE_FIELDS = ['file', 'name', 'offsetRange']

export function makeBatchFile(file: ValidFile): BatchTranscribeFile {
  const params = buildDefaultFileTranscribeFormValuesFromSettings(file)
  return { ...file, id: crypto.randomUUID(), status: 'configured', hasCustomParams: false, params }
}

/** Compares with the defaults of this moment. */
export function isCustomParams(values: TranscribeFormValues): boolean {
  // The blank file is harmless, as the fields it would fill are skipped below.
  const defaults = buildDefaultFileTranscribeFormValuesFromSettings({ filePath: '', fileName: '', duration: 0 })
  return (Object.keys(defaults) as (keyof TranscribeFormValues)[]).some(
    (key) => !FILE_FIELDS.includes(key) && JSON.stringify(defaults[key]) !== JSON.stringify(values[key]),
  )
}

export function withParamsOf(source: BatchTranscribeFile, target: BatchTranscribeFile): BatchTranscribeFile {
  const { filePath: file, duration } = target
  const { name } = target.params
  // The clone keeps two files from sharing nested objects. The target retains its path and name,
  // and its range becomes its whole length: a 3-second file gets [0, 3] whatever part the source
  // had chosen.
  const params: TranscribeFormValues = { ...structuredClone(source.params), file, name, offsetRange: [0, duration] }
  return { ...target, params, status: 'configured' }
}
