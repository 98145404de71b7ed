import { ControlFrame } from '@renderer/components/frame/control-frame'
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { useRealtimeAppActions, useRealtimeAppData, useRealtimeAppStore } from '@renderer/store/live/app.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { I18nKey } from '@shared/i18n/keys'
import { LiveLanguageField, LiveModelSelect, LiveSceneField } from '../options/live-options'

function SessionMicrophone() {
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

/** What to listen with. A running session could not change it, but for the microphone. */
export function RealtimeAppOptions() {
  const { model, isAsrModel, runningInfo } = useRealtimeAppData()
  const { setModel } = useRealtimeAppActions()
  const { status, isStarting, isStopping } = runningInfo
  const frame = { isMultiline: true, labelClassName: 'text-muted-foreground text-xs' }
  const disabled = isLiveStatus(status) || isStarting || isStopping
  const source = { ...frame, scope: 'app', model, isAsrModel, disabled } as const
  return (
    <div className="grid shrink-0 grid-cols-2 gap-3 sm:grid-cols-4">
      <LiveModelSelect {...source} setModel={setModel} />
      <LiveLanguageField {...source} />
      <ControlFrame {...frame} label={I18nKey.recording.microphone}>
        {() => <SessionMicrophone />}
      </ControlFrame>
      <LiveSceneField {...source} />
    </div>
  )
}
