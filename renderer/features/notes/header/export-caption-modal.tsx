import { useMediaSegmentsSelector } from '@renderer/store/media.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { getParentDirectoryPath } from '../export/export-paths'
import { ExportTranscriptionModal } from '../export/export-transcription-modal'
import { useTranscriptionRunningStatus } from '../transcript/use-transcription'

/** Exports the current note. The window's store holds its flag, since the application's menu opens it too. */
export function ExportCaptionModal() {
  const opened = useWindowsStore((store) => store.exportCaptionModal)
  const { setExportCaptionModal } = useWindowActionsSelector()
  const { media, segments, translateSegments } = useMediaSegmentsSelector()
  const { isInWaiting, currProgress } = useTranscriptionRunningStatus()
  return (
    <ExportTranscriptionModal
      showIncludeTranslation
      opened={opened}
      onClose={() => setExportCaptionModal(false)}
      // Until a run has ended, only some of its first rows are stored.
      segments={isInWaiting || currProgress !== undefined ? [] : segments}
      translateSegments={translateSegments}
      name={media?.name}
      defaultDirectory={getParentDirectoryPath(media?.filePath ?? '')}
    />
  )
}
