/*
 * Offers two ways on from a finished session: transcribing its recording again, or opening its
 * details. Both go through one helper that logs the step and closes the live dialog before the
 * next view is opened. The caller supplies the saved media, the prefix of the log events and the
 * way to close.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { OBS_LOGGER } from '@renderer/services/log'
import { useAnimationActionsSelector } from '@renderer/store/animation.store'
import { useMediaActionsSelector } from '@renderer/store/media.store'
import { useStreamStore } from '@renderer/store/stream.store'
import { openExportedNote } from '@renderer/utils/open-exported-note'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType } from '@shared/types/enums'
import type { Media } from '@shared/types/records'
import { navigate } from 'wouter/use-browser-location'

const texts = I18nKey.common

interface NoteButtonsProps {
  media: Media
  /** Of the log. */
  eventPrefix: string
  /** Closes the dialog. */
  onLeave(): void
}

/** What can be done with the note of a session that is over. */
export function NoteButtons({ media, eventPrefix, onLeave }: NoteButtonsProps) {
  const mediaActions = useMediaActionsSelector()
  const animationActions = useAnimationActionsSelector()
  const { openModalByMedia } = useStreamStore((store) => store.actions)

  // Called first by both handlers, so that the live dialog is told to close before another modal
  // or page appears. With the prefix realtime_microphone, the event reads
  // realtime_microphone.transcribe.
  function leave(name: string, message: string) {
    OBS_LOGGER.info({ event: `${eventPrefix}.${name}`, message, context: { mediaId: media.id } })
    onLeave()
  }
  function reTranscribe() {
    leave('transcribe', 'Opening transcription modal for realtime media')
    // The result is handed back to the button, which waits for a promise that its click handler
    // returns.
    return openModalByMedia(media)
  }
  function viewDetails() {
    leave('view_detail', 'Navigating to realtime media details')
    const filteredType = AudioFileType.RealTime
    const target = { mediaId: media.id, filteredType, noteSideType: null }
    return openExportedNote({ ...target, mediaActions, animationActions, navigate })
  }

  return (
    <>
      <QmButton
        size="md"
        variant="outline"
        label={texts.reTranscribe}
        data-testid="live-retranscribe"
        onClick={reTranscribe}
      />
      <QmButton
        size="md"
        variant="outline"
        label={texts.viewDetails}
        data-testid="live-view-details"
        onClick={viewDetails}
      />
    </>
  )
}
