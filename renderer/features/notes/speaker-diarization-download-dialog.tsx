import { AUXILIARY_MODELS } from '@renderer/features/downloads/requests/use-download-auxiliary-models'
import { ModelDownloadDialog } from '@renderer/features/transcribe/audio/model-download-dialog'
import type { DownloadDialogProps } from '@renderer/features/transcribe/audio/single-download-dialog'
import { useCallback } from 'react'

/** Each opening fetches the model once, and the dialog closes itself when the model is in place. */
export function SpeakerDiarizationDownloadDialog({ open, onOpenChange }: DownloadDialogProps) {
  const close = useCallback(() => onOpenChange(false), [onOpenChange])
  return open && <ModelDownloadDialog model={AUXILIARY_MODELS.speakerDiarization} onClose={close} />
}
