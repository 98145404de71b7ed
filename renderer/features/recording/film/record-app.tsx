/*
 * Draws the dialog that takes a film from the choice of a source to the saved result. The store's
 * status and saved media decide which body and footer are shown, while useQmRecordApp supplies the
 * handlers, the microphone level and the live preview. Opening the dialog resets the store, and
 * closing is refused until the film has stopped and been saved.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { QmTooltip } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { OBS_LOGGER } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { useRecordingAppActions, useRecordingAppData } from '@renderer/store/recording/app.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingStatus } from '@shared/types/enums'
import { useLayoutEffect } from 'react'
import { QmMicrophone } from '../microphone/qm-microphone'
import { DevCaptureFrameRate, mapRecordingStatusToSessionStatus, SessionStatusIndicator } from '../session-status'
import { RecordingButtons } from '../views/recording-buttons'
import { SavedRecordingButtons } from '../views/saved-recording-buttons'
import { ViewSwitch } from '../views/view-switch'
import { PlayingAppVideo } from './playing-app-video'
import { RecordingAppList } from './recording-app-list'
import { RecordingPreview } from './recording-preview'
import { useFreshWindowList } from './use-fresh-window-list'
import { useQmRecordApp } from './use-qm-record-app'

type Flow = ReturnType<typeof useQmRecordApp>

/**
 * Record stays disabled until a source is chosen and the list is ready and not being refreshed, so
 * a film cannot begin from a list that is about to change.
 */
function RecordButtons({ onRecord }: Pick<Flow, 'onRecord'>) {
  const { selectedWindow, refreshAppListLoading, windowListReady } = useRecordingAppData()
  const { refreshWindowsList } = useRecordingAppActions()
  return (
    <>
      <QmButton
        size="md"
        variant="outline"
        label={I18nKey.common.refreshList}
        loading={refreshAppListLoading}
        onClick={refreshWindowsList}
      />
      <QmButton
        size="md"
        label={I18nKey.common.record}
        disabled={!selectedWindow || refreshAppListLoading || !windowListReady}
        onClick={onRecord}
      />
    </>
  )
}

function Footer(flow: Flow) {
  const t = useI18n()
  const { recordingStatus, recordingTime, processSaveLoading } = useRecordingAppData()
  const lastDetectedDisplayFrameRate = useConfigStore((store) => store.lastDetectedDisplayFrameRate)
  // While a film is being saved the status is not yet Stopped: AppRecording sets that only after
  // the save. The recording buttons therefore stay, told by isSaving, and the indicator changes to
  // 'finishing'.
  const isStopped = recordingStatus === RecordingStatus.Stopped
  return (
    <>
      <div className="mr-auto flex min-w-0 items-center gap-2.5">
        <QmMicrophone
          volume={flow.volume}
          isDisplayVoice={recordingStatus === RecordingStatus.Recording}
          selectClassName="max-w-44"
        />
        {!isStopped && (
          <>
            <SessionStatusIndicator
              status={processSaveLoading ? 'finishing' : mapRecordingStatusToSessionStatus(recordingStatus)}
              label={processSaveLoading ? t(I18nKey.recording.status.saving) : undefined}
              duration={recordingTime}
            />
            <DevCaptureFrameRate fps={lastDetectedDisplayFrameRate} />
          </>
        )}
      </div>
      {isStopped ? (
        <RecordButtons onRecord={flow.onRecord} />
      ) : (
        <RecordingButtons {...flow} status={recordingStatus} isSaving={processSaveLoading} />
      )}
    </>
  )
}

/** Films a window or a screen, plays the result and sends it on to be transcribed. */
export function QmRecordApp() {
  const t = useI18n()
  const opened = useWindowsStore((store) => store.recordAppModal)
  const { setRecordAppModal } = useWindowActionsSelector()
  const { recordingStatus, saveRecordingResult, processSaveLoading } = useRecordingAppData()
  const { reset } = useRecordingAppActions()
  const { media } = saveRecordingResult
  const flow = useQmRecordApp({ enabled: opened })
  const { title, selectApp, selectAppTip, stopFirst } = I18nKey.recordingApp
  // During a film the list would only take the chosen window's place.
  useFreshWindowList({ enabled: opened && !media && recordingStatus === RecordingStatus.Stopped })
  // The media is asked first, since a saved film also ends as Stopped: Stopped with media gives
  // 'saved', Stopped without gives 'choice'. A film that could not be saved leaves no media, and
  // so leads back to the choice.
  const view = media ? 'saved' : recordingStatus === RecordingStatus.Stopped ? 'choice' : 'recording'

  // Not at the end: while it fades out, the dialog should look as it did.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the film of the last visit does not flash
    // up when the dialog opens again.
    if (opened) reset()
  }, [opened, reset])

  function close() {
    // Comes before the check of the status, which is still Recording or Paused during a save. The
    // other way round, the user would be told to stop a film that is already ending.
    if (processSaveLoading) return sendWarning(I18nKey.notification.saveRecording.start)
    if (recordingStatus !== RecordingStatus.Stopped) return sendWarning(stopFirst)
    setRecordAppModal(false)
  }

  // Writes the log entry and closes the dialog; the transcription is not started here. It leaves
  // through close(), so the same two refusals hold.
  function leaveForTranscription() {
    OBS_LOGGER.info({
      event: 'recording.app.transcribe',
      message: 'Recording stopped; starting transcription',
      context: { mediaId: media?.id },
    })
    close()
  }

  return (
    <QmModal
      size="4xl"
      opened={opened}
      onClose={close}
      title={title}
      desc={
        view === 'choice' && (
          <span className="flex items-center gap-1">
            {t(selectApp)}
            <QmTooltip tooltip={selectAppTip} />
          </span>
        )
      }
      withFooter
      withFooterBorder
      bodyClassName="flex h-[min(60vh,32rem)] flex-col"
      contentTestId="record-app"
      footer={
        media ? <SavedRecordingButtons media={media} onTranscribe={leaveForTranscription} /> : <Footer {...flow} />
      }
    >
      <ViewSwitch view={view}>
        {view === 'saved' && <PlayingAppVideo {...saveRecordingResult} />}
        {view === 'recording' && <RecordingPreview stream={flow.preview} />}
        {view === 'choice' && <RecordingAppList />}
      </ViewSwitch>
    </QmModal>
  )
}
