/*
 * Puts the microphone dialog together: options on top, the transcript below, the actions in the
 * footer. Whether it is open comes from the windows store, and what it shows from the microphone
 * store. Its hooks tie the session, the device routing and the translation policy to the
 * component, not to the open dialog, so they run as long as it is mounted.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { useDeviceStore } from '@renderer/store/devices.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { useRealtimeMicrophoneActions, useRealtimeMicrophoneData } from '@renderer/store/live/microphone.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { Mic } from 'lucide-react'
import { RealtimeOnboardingHint } from '../dialog/onboarding-hint'
import { RealtimeModalShell } from '../dialog/realtime-modal-shell'
import { LiveTranscript } from '../transcript/live-transcript'
import { useRealtimeSessionAuthorityController } from '../translation/translation-policy'
import { MicrophoneActions } from './actions'
import { MicrophoneOptions } from './options'
import { useMicrophoneSession } from './use-microphone-session'

/** Live transcription of the microphone. */
export function QmRealtimeMicrophoneModal() {
  const opened = useWindowsStore((store) => store.realtimeMicrophoneModal)
  const { setRealtimeMicrophoneModal } = useWindowActionsSelector()
  const data = useRealtimeMicrophoneData()
  const actions = useRealtimeMicrophoneActions()
  const { status, isStarting, isStopping } = data.runningInfo
  // An empty id means that no microphone is there. The selector returns a boolean, so switching
  // from one device to another doesn't redraw the dialog through this line.
  const hasMicrophone = useDeviceStore((store) => store.actions.getCurrentDeviceId() !== '')
  useMicrophoneSession()
  useRealtimeSessionAuthorityController({ scope: 'microphone', enabled: data.isEnableTranslation })

  // Only lowers the flag. The shell then closes the caption window and calls resetSession after
  // the fade, so the transcript doesn't vanish while the dialog is still visible.
  function close() {
    const message = 'Closing realtime microphone modal and cleaning up'
    OBS_LOGGER.info({ event: 'realtime_microphone.modal.close', message })
    setRealtimeMicrophoneModal(false)
  }

  // Closing needs all three to be false, because a session can be starting or stopping while its
  // status is not live. Otherwise the shell answers with a warning.
  return (
    <RealtimeModalShell
      modalKey="realtimeMicrophoneModal"
      title={I18nKey.stream.title}
      opened={opened}
      canClose={!isLiveStatus(status) && !isStarting && !isStopping}
      onClose={close}
      onReset={actions.resetSession}
      footer={<MicrophoneActions />}
    >
      <MicrophoneOptions />
      <LiveTranscript
        scope="microphone"
        label={I18nKey.stream.title}
        data={data}
        actions={actions}
        notice={hasMicrophone ? undefined : I18nKey.recording.errors.microphoneGone}
      >
        <RealtimeOnboardingHint
          variant="center"
          className="pointer-events-none absolute inset-0"
          icon={<Mic size={18} />}
          description={I18nKey.stream.startTip}
          detail={I18nKey.stream.endTip}
        />
      </LiveTranscript>
    </RealtimeModalShell>
  )
}
