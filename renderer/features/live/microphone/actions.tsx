/*
 * Builds the footer of the microphone dialog: display switches and session status on the left, the
 * buttons that drive the session on the right. What is shown follows from the running info in the
 * microphone store, and clicks go to the shared microphoneSession or to the store's actions. While
 * the status is live the session buttons show; otherwise a start button does, joined by the note
 * buttons once a note exists.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { SessionStatusIndicator } from '@renderer/features/recording/session-status'
import { useInheritedFocus } from '@renderer/features/recording/views/use-inherited-focus'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import {
  useRealtimeMicrophoneActions,
  useRealtimeMicrophoneData,
  useRealtimeMicrophoneStore,
} from '@renderer/store/live/microphone.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus } from '@shared/types/enums'
import { LiveFooterTools } from '../controls/footer-tools'
import { NoteButtons } from '../controls/note-buttons'
import { SessionButtons } from '../controls/session-buttons'
import { resolveSessionStatus } from '../controls/ui-status'
import { microphoneSession } from './microphone-session'

const texts = I18nKey.common

function Status() {
  const { runningInfo, transcribes } = useRealtimeMicrophoneData()
  const { status, newMedia } = runningInfo
  const recordingTime = useRealtimeMicrophoneStore((store) => store.runningInfo.recordingTime)
  // Selected as a boolean, so that this value changes once, when the time passes zero, and not
  // with each step of the count.
  const hasSound = useRealtimeMicrophoneStore((store) => store.runningInfo.recordingTimeN > 0)
  const hasCaptured = hasSound || transcribes.length > 0
  // The last argument counts just when the session is neither starting, live nor in error. A saved
  // note makes it finished; sound or text without a note makes it stopped. Two transcribed lines
  // with a time of 0 thus give stopped, but no duration.
  const sessionStatus = resolveSessionStatus(runningInfo, newMedia ? 'finished' : hasCaptured ? 'stopped' : 'idle')
  const showDuration = isLiveStatus(status) || newMedia !== undefined || hasSound
  if (sessionStatus === 'idle' && !showDuration) return null
  return (
    <SessionStatusIndicator
      status={sessionStatus}
      duration={recordingTime || undefined}
      showDuration={showDuration}
      testId="live-microphone-status"
    />
  )
}

function StartButton() {
  const { status, isStarting, isStopping, newMedia } = useRealtimeMicrophoneData().runningInfo
  // Both are needed: a session that ended in an error offers a plain start, even if a note was
  // saved.
  const isRestart = status === RunningStatus.Closed && newMedia !== undefined
  return (
    <QmTooltipButton
      ref={useInheritedFocus()}
      size="md"
      label={isRestart ? texts.restart : texts.start}
      tooltip={isRestart ? undefined : texts.startProcess}
      loading={isStarting || isStopping}
      data-testid="live-microphone-start"
      onClick={() => microphoneSession.start()}
    />
  )
}

function PrimaryButtons() {
  const { status, isStopping, newMedia } = useRealtimeMicrophoneData().runningInfo
  const { setRealtimeMicrophoneModal } = useWindowActionsSelector()
  // Stopping can outlast the live status. Until it ends, the note buttons stay away and the start
  // button shows as loading.
  if (isLiveStatus(status))
    return <SessionButtons session={microphoneSession} status={status} isStopping={isStopping} />
  const leave = () => setRealtimeMicrophoneModal(false)
  return (
    <>
      {newMedia && !isStopping && <NoteButtons media={newMedia} eventPrefix="realtime_microphone" onLeave={leave} />}
      <StartButton />
    </>
  )
}

export function MicrophoneActions() {
  const data = useRealtimeMicrophoneData()
  const actions = useRealtimeMicrophoneActions()
  return (
    <>
      <div className="mr-auto flex min-w-0 items-center gap-2">
        <LiveFooterTools scope="microphone" data={data} actions={actions} />
        <Status />
      </div>
      <div className="flex shrink-0 gap-2">
        <PrimaryButtons />
      </div>
    </>
  )
}
