import { ControlFrame } from '@renderer/components/frame/control-frame'
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import {
  useRealtimeMicrophoneActions,
  useRealtimeMicrophoneData,
  useRealtimeMicrophoneStore,
} from '@renderer/store/live/microphone.store'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus } from '@shared/types/enums'
import { LiveLanguageField, LiveModelSelect, LiveSceneField } from '../options/live-options'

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

/** What to listen with. A running session could only change its microphone. */
export function MicrophoneOptions() {
  const { model, isAsrModel, runningInfo } = useRealtimeMicrophoneData()
  const { setModel } = useRealtimeMicrophoneActions()
  const { status, isStarting, isStopping } = runningInfo
  const frame = { isMultiline: true, labelClassName: 'text-muted-foreground text-xs' }
  const disabled = isLiveStatus(status) || isStarting || isStopping
  const source = { ...frame, scope: 'microphone', model, isAsrModel, disabled } as const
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
