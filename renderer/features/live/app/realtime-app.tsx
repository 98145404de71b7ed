/*
 * Puts the dialog together: options on top, below them either the source list or the transcript,
 * and the action buttons as footer. Whether it is open lives in the windows store, everything
 * about the session in the live app store.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { useRealtimeAppActions, useRealtimeAppData } from '@renderer/store/live/app.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { RealtimeModalShell } from '../dialog/realtime-modal-shell'
import { LiveTranscript } from '../transcript/live-transcript'
import { useRealtimeSessionAuthorityController } from '../translation/translation-policy'
import { RealtimeAppActions } from './app-actions'
import { RealtimeAppList } from './app-list'
import { RealtimeAppOptions } from './app-options'

/** Live transcription of one program or screen. */
export function QmRealtimeApp() {
  const opened = useWindowsStore((store) => store.realtimeAppModal)
  const { setRealtimeAppModal } = useWindowActionsSelector()
  const data = useRealtimeAppData()
  const actions = useRealtimeAppActions()
  const { status, isStarting, isStopping, isRunningDone } = data.runningInfo
  useRealtimeSessionAuthorityController({ scope: 'app', enabled: data.isEnableTranslation })
  // isStarting counts as active, so the transcript replaces the list before the status turns live.
  const isActive = isLiveStatus(status) || isStarting

  // Only logs and lowers the flag; the reset is handed to the shell separately, as onReset.
  function close() {
    const message = 'Closing realtime app modal and cleaning up'
    OBS_LOGGER.info({ event: 'realtime_app.modal.close', message })
    setRealtimeAppModal(false)
  }

  // Closing is barred while starting, live or stopping. A finished session can be closed and keeps
  // its transcript in view until isRunningDone is cleared.
  return (
    <RealtimeModalShell
      modalKey="realtimeAppModal"
      title={I18nKey.realtimeApp.title}
      opened={opened}
      canClose={!isActive && !isStopping}
      onClose={close}
      onReset={actions.reset}
      footer={<RealtimeAppActions />}
    >
      <RealtimeAppOptions />
      {isActive || isRunningDone ? (
        <LiveTranscript scope="app" label={I18nKey.stream.title} {...{ data, actions }} />
      ) : (
        <RealtimeAppList />
      )}
    </RealtimeModalShell>
  )
}
