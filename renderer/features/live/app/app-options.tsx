/*
 * Places the model choice and the microphone above the dialog's content, both fed from the live
 * app store.
 */
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { useRealtimeAppActions, useRealtimeAppData, useRealtimeAppStore } from '@renderer/store/live/app.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { LiveSourceOptions } from '../options/live-options'

function SessionMicrophone() {
  // The two flags part ways during a stop: the voice display ends as soon as isStopping is set,
  // while its placeholder stays until the status is no longer live.
  const { status, isStopping } = useRealtimeAppData().runningInfo
  const isRunning = isLiveStatus(status)
  return (
    <QmMicrophone
      isFullWidth
      isVoicePlaceholder={isRunning}
      isDisplayVoice={isRunning && !isStopping}
      volume={useRealtimeAppStore((store) => store.runningInfo.volume)}
    />
  )
}

export function RealtimeAppOptions() {
  const { setModel } = useRealtimeAppActions()
  return (
    <LiveSourceOptions scope="app" data={useRealtimeAppData()} setModel={setModel} microphone={<SessionMicrophone />} />
  )
}
