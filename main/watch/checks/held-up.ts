import { keyOfFailure, waitsForOf } from '@main/engines/failure-key'
import { I18nKey } from '@shared/i18n/keys'
import { WaitsFor } from '@shared/types/record-status'

const { fsErrors } = I18nKey.watch

/** What the user reads, where nothing more exact is known. */
const TEXTS: Record<WaitsFor, string> = {
  [WaitsFor.File]: fsErrors.fileNotFound,
  [WaitsFor.Folder]: fsErrors.folderNotFound,
  [WaitsFor.ExportFolder]: fsErrors.exportDirCreateFailed,
  [WaitsFor.Room]: I18nKey.error.diskFull,
  [WaitsFor.Model]: I18nKey.error.invalidModel,
  [WaitsFor.Connection]: I18nKey.linkTranscription.errorMessages.siteUnreachable,
}

/** Fails a task that goes on by itself once the thing is there. */
export class HeldUp extends Error {
  constructor(
    readonly waitsFor: WaitsFor,
    message = TEXTS[waitsFor],
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

/** What the converter or an engine says helps nobody but its makers; it stands in the log. */
export function explainFailure(cause: unknown, otherwise: string): Error {
  const waitsFor = waitsForOf(cause)
  return waitsFor ? new HeldUp(waitsFor, undefined, { cause }) : new Error(keyOfFailure(cause) ?? otherwise, { cause })
}
