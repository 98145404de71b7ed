/*
 * Builds the note header's menu, which copies the transcript, opens the export dialog, reveals the
 * cached audio and, in development, starts speaker diarization. The copy and audio handlers read
 * the stores when they are clicked, not when the menu was rendered. Export merely sets a flag in
 * the windows store, on which `ExportCaptionModal` opens.
 */
import { type MenuOption, QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { CONFIG } from '@renderer/config/config'
import { useNoteSpeakerDiarization } from '@renderer/features/tasks/use-note-speaker-diarization'
import { ipcAction } from '@renderer/ipc/action'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { selectDisplayedSegments, useCurrentMediaSelector, useMediaStore } from '@renderer/store/media.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { buildMediaWavCacheName } from '@shared/utils/wav-cache-name'
import { Copy, Ellipsis, FileOutput, FolderOpen, Users } from 'lucide-react'
import { copyText } from '../clipboard'
import { reportFailure } from '../report-failure'
import { SpeakerDiarizationDownloadDialog } from '../speaker-diarization-download-dialog'
import { buildTranscriptionCopyText } from '../transcript/selection/copy-text'
import { readShownSegments, readShownTranslation } from '../transcript/use-transcription'

const texts = I18nKey.transcription.header

/** Copies what is shown, also the rows of a running transcript. */
async function copyTranscript(): Promise<void> {
  // The flush has to come first: the rows, the translation and the display flag are read after it,
  // so an edit whose save was delayed is in the copied text.
  await flushPendingSaves()
  const text = buildTranscriptionCopyText(readShownSegments(), readShownTranslation(), {
    includeTranslation: useTranslationStore.getState().translationDisplay,
  })
  // An empty transcript leaves the clipboard as it was.
  if (text) await copyText(text)
}

async function revealCachedAudio(): Promise<void> {
  const { media } = useMediaStore.getState()
  if (!media) return
  // A note with a blank `wavFilePath` gets the path built from the cache folder and its id. In the
  // tests, media 1 gives `/data/cache/media-1-v3.wav`.
  const wavPath =
    media.wavFilePath.trim() ||
    (await ipcAction.file.join(CONFIG.dirs.cacheDir, `${buildMediaWavCacheName(media.id)}.wav`))
  // Without a current run both options are undefined, and the request is made all the same.
  const { fileAudioDenoise, vocalSeparation } = media.currentRunHistory?.params ?? {}
  await ipcAction.utils.showAudioCacheFile(wavPath, { fileAudioDenoise, vocalSeparation })
}

/**
 * Wraps an action as a menu handler that catches its rejection and reports it under the item's
 * name.
 */
const reported = (action: () => Promise<void>) => (item: string) =>
  action().catch((error) => reportFailure('note_header.action', `Failed to run "${item}"`, error))

export function NoteHeaderDropdown() {
  const { setExportCaptionModal } = useWindowActionsSelector()
  const diarization = useNoteSpeakerDiarization(useCurrentMediaSelector())
  // False as well when there is no note or no current run, which keeps diarization disabled.
  const isFinished = useMediaStore(({ media }) => Boolean(media?.currentRunHistory?.isFinished))
  // Outside development the check stops at the flag and does not scan the rows. The selector
  // yields a boolean, so the menu renders again when the answer changes, not for each changed row.
  const hasSpeakers = useMediaStore(
    (store) => CONFIG.isDev && selectDisplayedSegments(store).some(({ speaker }) => speaker),
  )

  // Built on each render, but put into the menu in development only. The label speaks of a rerun
  // as soon as one displayed row has a speaker.
  const speakers: MenuOption = {
    group: texts.advancedProcessingGroup,
    items: [
      {
        value: 'speaker-diarization',
        label: I18nKey.settings.transcription[hasSpeakers ? 'speakerDiarizationRerun' : 'speakerDiarization'],
        icon: Users,
        disabled: diarization.isBusy || !isFinished,
        onClick: reported(diarization.onSpeakerDiarization),
      },
    ],
  }
  const options: MenuOption[] = [
    {
      group: texts.transcriptionActionsGroup,
      items: [
        { value: 'copy', label: texts.copyBtn, icon: Copy, onClick: copyTranscript },
        { value: 'export', label: texts.exportBtn, icon: FileOutput, onClick: () => setExportCaptionModal(true) },
      ],
    },
    ...(CONFIG.isDev ? [speakers] : []),
    {
      group: texts.debugFilesGroup,
      items: [
        { value: 'view-cache', label: texts.viewCacheFiles, icon: FolderOpen, onClick: reported(revealCachedAudio) },
      ],
    },
  ]

  // The download dialog stands beside the menu, not inside it, and takes its open state from the
  // diarization hook.
  return (
    <>
      <QmDropdownMenu options={options} icon={<Ellipsis size={16} />} tooltip={texts.moreActions} />
      <SpeakerDiarizationDownloadDialog
        open={diarization.downloadDialogOpen}
        onOpenChange={diarization.onDownloadDialogOpenChange}
      />
    </>
  )
}
