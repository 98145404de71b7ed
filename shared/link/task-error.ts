import { I18nKey } from '@shared/i18n/keys'
import { WaitsFor } from '@shared/types/record-status'
import { parseRecord } from '@shared/utils/parse-record'

export enum LinkTranscriptionErrorType {
  InvalidUrl = 'invalid-url',
  UnsupportedPlatform = 'unsupported-platform',
  NetworkError = 'network-error',
  RecognitionTimeout = 'recognition-timeout',
  DownloadTimeout = 'download-timeout',
  FileTooLarge = 'file-too-large',
  GeoRestricted = 'geo-restricted',
  EngineNotInstalled = 'engine-not-installed',
  AudioNotAvailable = 'audio-not-available',
  BrowserSessionUnavailable = 'browser-session-unavailable',
  FormatNotAvailable = 'format-not-available',
  DownloadRetryable = 'download-retryable',
  Unknown = 'unknown',
}

const LINK_ERROR_STAGES = ['recognition', 'download', 'transcription'] as const
export type LinkErrorStage = (typeof LINK_ERROR_STAGES)[number]

/** What the user may do about a failure. Both keys are translation keys. */
export interface LinkErrorSuggestion {
  messageKey: string
  /** Opens the settings at the tab where a browser's session is chosen. */
  action: 'openBrowserSessionSettings'
  actionLabelKey: string
}

export interface LinkTaskError {
  type: LinkTranscriptionErrorType
  stage: LinkErrorStage
  /** The engine goes on with the task once that is there again. */
  waitsFor?: WaitsFor
  /** A translation key. */
  message: string
  /** As the downloader or the engine said it. */
  details?: string
  suggestion?: LinkErrorSuggestion
}

const Type = LinkTranscriptionErrorType
const keys = I18nKey.linkTranscription.errorMessages

export const ERROR_MESSAGE_KEY_MAP: Readonly<Record<LinkTranscriptionErrorType, string>> = {
  [Type.InvalidUrl]: keys.invalidUrl,
  [Type.UnsupportedPlatform]: keys.unsupportedPlatform,
  [Type.NetworkError]: keys.networkError,
  [Type.RecognitionTimeout]: keys.recognitionTimeout,
  [Type.DownloadTimeout]: keys.downloadTimeout,
  [Type.FileTooLarge]: keys.fileTooLarge,
  [Type.GeoRestricted]: keys.geoRestricted,
  [Type.EngineNotInstalled]: keys.engineNotInstalled,
  [Type.AudioNotAvailable]: keys.audioNotAvailable,
  [Type.BrowserSessionUnavailable]: keys.browserSessionUnavailable,
  [Type.FormatNotAvailable]: keys.formatNotAvailable,
  [Type.DownloadRetryable]: keys.networkError,
  [Type.Unknown]: keys.unknown,
}

const WAITING_MESSAGE_KEYS: Readonly<Record<WaitsFor, string | undefined>> = {
  [WaitsFor.Connection]: keys.siteUnreachable,
  [WaitsFor.File]: I18nKey.task.waitsFor.file.hint,
  [WaitsFor.Folder]: keys.folderUnreachable,
  [WaitsFor.Room]: keys.insufficientSpace,
  [WaitsFor.Model]: keys.modelMissing,
  // A link is exported nowhere by itself.
  [WaitsFor.ExportFolder]: undefined,
}

type ErrorParts = Omit<LinkTaskError, 'message'> & { message?: string }

/** What the task waits for says more than what came of it. */
export function createTaskError({ type, stage, waitsFor, message, details, suggestion }: ErrorParts): LinkTaskError {
  const reason = waitsFor && WAITING_MESSAGE_KEYS[waitsFor]
  return {
    type,
    stage,
    message: reason || message || ERROR_MESSAGE_KEY_MAP[type] || ERROR_MESSAGE_KEY_MAP[Type.Unknown],
    ...(waitsFor && { waitsFor }),
    ...(details && { details }),
    ...(suggestion && { suggestion }),
  }
}

/** The text of the history's error column. A suggestion is not kept. */
export function serializeTaskErrorMessage({ message, stage, details }: LinkTaskError): string {
  return details || stage ? JSON.stringify({ key: message, stage, details }) : message
}

const TRANSLATION_KEY = /^[a-z]+(\.[\w-]+)+$/i

/** Reads that column back. A text of another form is a key, if it looks like one, else what somebody said. */
export function parseStoredTaskError(text: string): Partial<Pick<LinkTaskError, 'message' | 'stage' | 'details'>> {
  const stored = parseRecord(text) ?? {}
  const message = typeof stored.key === 'string' ? stored.key : undefined
  const details = typeof stored.details === 'string' ? stored.details : undefined
  const stage = LINK_ERROR_STAGES.find((name) => name === stored.stage)
  if (message || details || stage) return { message, stage, details }
  return TRANSLATION_KEY.test(text) ? { message: text } : { details: text }
}

interface StoredError {
  errorType: string | null
  errorMessage: string | null
  waitsFor: WaitsFor | null
}

/** The error of a row. An interrupted task does not know where it stopped: `reached` tells where that must have been. */
export function restoreTaskError(row: StoredError, reached: LinkErrorStage): LinkTaskError | undefined {
  if (!row.errorType) return undefined
  const type = Object.values(Type).find((known) => known === row.errorType) ?? Type.Unknown
  const stored = parseStoredTaskError(row.errorMessage ?? '')
  return createTaskError({ type, waitsFor: row.waitsFor ?? undefined, ...stored, stage: stored.stage ?? reached })
}
