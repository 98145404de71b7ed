/*
 * Offers two ways on from a saved recording: showing its file in the folder, or opening the
 * transcription dialog for its media row.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useStreamStore } from '@renderer/store/stream.store'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import type { MediaRow } from '@shared/types/records'
import { AudioLines, FolderOpen } from 'lucide-react'
import { useInheritedFocus } from './use-inherited-focus'

interface SavedRecordingButtonsProps {
  media: MediaRow
  /** Closes the dialog, which the parameters of the transcription replace. */
  onTranscribe(): void
}

/** What can be done with a recording that has just been saved. */
export function SavedRecordingButtons({ media, onTranscribe }: SavedRecordingButtonsProps) {
  // Transcribe takes the focus on mount, but only if the page body holds it, so a control that the
  // user has focused keeps it.
  const transcribeButton = useInheritedFocus()
  const { openModalByMedia } = useStreamStore((store) => store.actions)

  // The order matters: onTranscribe closes the recording dialog first, then the transcription
  // dialog opens for the same media row.
  function transcribe() {
    onTranscribe()
    return openModalByMedia(media)
  }

  return (
    <>
      <QmButton
        size="md"
        variant="outline"
        label={I18nKey.common.viewTheFile}
        leftSection={<FolderOpen size={14} />}
        onClick={() => showInFolder(media.filePath, true)}
      />
      <QmButton
        ref={transcribeButton}
        size="md"
        label={I18nKey.common.transcribe}
        leftSection={<AudioLines size={14} />}
        onClick={transcribe}
      />
    </>
  )
}
