import { useMediaSegmentsSelector } from '@renderer/store/media.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { getParentDirectoryPath } from '../export/export-paths'
import { ExportTranscriptionModal } from '../export/export-transcription-modal'

/** Exports the current note. The window's store holds its flag, since the application's menu opens it too. */
export function ExportCaptionModal() {
  const opened = useWindowsStore((store) => store.exportCaptionModal)
  const { setExportCaptionModal } = useWindowActionsSelector()
  const { media, segments, translateSegments } = useMediaSegmentsSelector()
  return (
    <ExportTranscriptionModal
      showIncludeTranslation
      opened={opened}
      onClose={() => setExportCaptionModal(false)}
      segments={segments}
      translateSegments={translateSegments}
      name={media?.name}
      defaultDirectory={getParentDirectoryPath(media?.filePath ?? '')}
    />
  )
}
