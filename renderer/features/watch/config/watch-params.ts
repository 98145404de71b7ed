import { buildDefaultFileTranscribeFormValuesFromSettings } from '@renderer/features/transcribe/values/default-values'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { resolveFileTranscribeInitialValues } from '@renderer/features/transcribe/values/initial-values'
import type { TranscribeParams } from '@shared/types/whisper'

const NO_FILE = { filePath: '', fileName: '', duration: 0 }

/** The form's values for a watched folder: those stored with it, or else the user's defaults. */
export const getWatchTranscribeParams = (stored?: TranscribeParams): TranscribeFormValues =>
  resolveFileTranscribeInitialValues({
    defaultFormValues: buildDefaultFileTranscribeFormValuesFromSettings(NO_FILE),
    file: NO_FILE,
    initParams: stored,
  })
