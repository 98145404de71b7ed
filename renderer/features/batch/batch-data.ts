/*
 * Holds the shape of the batch dialog's state, its empty value, and two helpers that report
 * failures: one to the user, one to the log.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { OperationCollector } from '@shared/log/observe'
import type { BatchTranscribeFile } from './batch-files'

export const BATCH_MESSAGES = I18nKey.transcription.batchTranscribe.messages

const NAMES_IN_A_NOTICE = 3

export interface BatchData {
  opened: boolean
  /** Tells a late answer whether the dialog still shows the batch that asked. */
  batchId: string | null
  files: BatchTranscribeFile[]
  selectedFileId: string | null
  /** An open, an add or a start is under way. */
  isLoading: boolean
  maxConcurrentLimit: number
  currentConcurrentSetting: number
}

/**
 * Takes just the fields that change; the others stay.
 */
export type SetBatch = (changes: Partial<BatchData>) => void
export type GetBatch = () => BatchData

/**
 * Has no concurrency fields, so spreading it on closing empties the batch but keeps the user's
 * limit. The null batchId matches no batch that a late answer could belong to.
 */
export const noBatch = {
  opened: false,
  batchId: null,
  files: [],
  selectedFileId: null,
  isLoading: false,
}

export function warnOfFailedFiles(files: readonly { fileName: string }[]): void {
  if (files.length === 0) return
  const message = i18nT(BATCH_MESSAGES.filesCannotBeProcessed, { count: files.length })
  const firstNames = files.slice(0, NAMES_IN_A_NOTICE).map(({ fileName }) => fileName)
  // Four files "empty", "w", "x", "y" become "empty, w, x…", while the count in the message
  // remains 4.
  const names = firstNames.join(i18nT(BATCH_MESSAGES.nameSeparator)) + (files.length > NAMES_IN_A_NOTICE ? '…' : '')
  sendWarning(i18nT(BATCH_MESSAGES.namedFiles, { message, names }))
}

export function endAsFailed(operation: OperationCollector, message: string, error: unknown): void {
  operation.end({ status: 'fail', message, extra: { error: tryGetErrorMessage(error) } })
}
