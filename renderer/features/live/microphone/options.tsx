/*
 * Fills the shared row of source options with the microphone's data, and adds a picker that shows
 * the input level.
 */
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import {
  useRealtimeMicrophoneActions,
  useRealtimeMicrophoneData,
  useRealtimeMicrophoneStore,
} from '@renderer/store/live/microphone.store'
import { RunningStatus } from '@shared/types/enums'
import { LiveSourceOptions } from '../options/live-options'

/**
 * Subscribes to the volume here, so that a change of level redraws this picker and not the model
 * and language fields beside it. The level is hidden during a pause and while stopping.
 */
function SessionMicrophone() {
  const { status, isStopping } = useRealtimeMicrophoneData().runningInfo
  return (
    <QmMicrophone
      isFullWidth
      isDisplayToggleBtn={false}
      isDisplayVoice={status === RunningStatus.Running && !isStopping}
      volume={useRealtimeMicrophoneStore((store) => store.runningInfo.volume)}
    />
  )
}

export function MicrophoneOptions() {
  const { setModel } = useRealtimeMicrophoneActions()
  return (
    <LiveSourceOptions
      scope="microphone"
      data={useRealtimeMicrophoneData()}
      setModel={setModel}
      microphone={<SessionMicrophone />}
    />
  )
}
