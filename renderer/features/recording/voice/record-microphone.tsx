/*
 * Joins the microphone dialog together. The windows store says whether it is open, the microphone
 * store holds status and result, and the flow hook drives the recording itself. Once a saved media
 * row appears in the store, both the body and the footer change from recording to playback.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { OBS_LOGGER } from '@renderer/services/log'
import { useRecordingMicrophoneActions, useRecordingMicrophoneData } from '@renderer/store/recording/microphone.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingStatus } from '@shared/types/enums'
import { useLayoutEffect } from 'react'
import { RecordingButtons } from '../views/recording-buttons'
import { SavedRecordingButtons } from '../views/saved-recording-buttons'
import { ViewSwitch } from '../views/view-switch'
import { PlayingWave } from './playing-wave'
import { RecordingWave } from './recording-wave'
import { useRecordMicrophoneWave } from './use-record-microphone-wave'

/** Records the microphone, plays the result and sends it on to be transcribed. */
export function QmRecordMicrophone() {
  const opened = useWindowsStore((store) => store.recordMicroModal)
  const { setRecordMicroModal } = useWindowActionsSelector()
  const { recordingStatus, saveRecordingResult, processSaveLoading } = useRecordingMicrophoneData()
  const { reset } = useRecordingMicrophoneActions()
  const { media } = saveRecordingResult
  // A saved result turns the flow off as well, so a device change no longer reaches the recorder
  // while the result is played.
  const flow = useRecordMicrophoneWave({ enabled: opened && !media })

  // Not at the end: while it fades out, the dialog should look as it did.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the previous result does not flash up on
    // opening.
    if (opened) reset()
  }, [opened, reset])

  // Closing is refused with a warning during a save and while a recording runs or is paused; the
  // user has to stop or cancel it first.
  function close() {
    if (processSaveLoading) return sendWarning(I18nKey.notification.saveRecording.start)
    if (recordingStatus !== RecordingStatus.Stopped) return sendWarning(I18nKey.recording.stopFirst)
    setRecordMicroModal(false)
  }

  function leaveForTranscription() {
    OBS_LOGGER.info({
      event: 'recording.microphone.transcribe',
      message: 'Microphone recording stopped; starting transcription',
      context: { mediaId: media?.id },
    })
    close()
  }

  // The saved result is checked first, then the status: media gives the saved buttons, Stopped
  // without media gives "Record", and Recording or Paused gives the running controls.
  const footer = media ? (
    <SavedRecordingButtons media={media} onTranscribe={leaveForTranscription} />
  ) : recordingStatus === RecordingStatus.Stopped ? (
    <QmButton size="md" label={I18nKey.common.record} onClick={flow.onRecord} />
  ) : (
    <RecordingButtons {...flow} status={recordingStatus} isSaving={processSaveLoading} />
  )

  return (
    <QmModal
      size="2xl"
      opened={opened}
      onClose={close}
      title={I18nKey.recording.title}
      withFooter
      withFooterBorder
      bodyClassName="flex min-h-[40vh] flex-col"
      contentTestId="record-microphone"
      footer={footer}
    >
      <ViewSwitch view={media ? 'saved' : 'recording'}>
        {media ? <PlayingWave {...saveRecordingResult} /> : <RecordingWave volume={flow.volume} />}
      </ViewSwitch>
    </QmModal>
  )
}
