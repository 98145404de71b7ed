/*
 * Shows the recording view: a status line, the elapsed time and the microphone with its level.
 * Status, time and the saving flag come from the microphone store, and only the volume is passed
 * in.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecordingMicrophoneData } from '@renderer/store/recording/microphone.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingStatus } from '@shared/types/enums'
import { QmMicrophone } from '../microphone/qm-microphone'
import { SessionStatusIndicator } from '../session-status'

const { status } = I18nKey.recording
/**
 * Has an entry for each status that the view looks up, so that the lookup below needs no fallback.
 */
const STATUSES = {
  [RecordingStatus.Recording]: { status: 'recording', label: status.recording },
  [RecordingStatus.Paused]: { status: 'paused', label: status.paused },
  [RecordingStatus.Stopped]: { status: 'idle', label: status.idle },
} as const
/** An hour takes a minute, or several on a slow computer. */
const SAVING = { status: 'finishing', label: status.saving } as const

/** The microphone and the time, before and during a recording. */
export function RecordingWave({ volume }: { volume: number }) {
  const t = useI18n()
  const { recordingStatus, recordingTime, processSaveLoading } = useRecordingMicrophoneData()
  // The store's status can still be Recording while the file is being saved, since it turns to
  // Stopped only when the save ends. The saving flag therefore wins, here and for the label:
  // Recording with the flag set shows "saving" and a muted timer.
  const isRecording = recordingStatus === RecordingStatus.Recording && !processSaveLoading
  const shown = processSaveLoading ? SAVING : STATUSES[recordingStatus]
  return (
    <div className="m-auto flex w-full max-w-md flex-col items-center gap-6 py-8">
      <SessionStatusIndicator status={shown.status} label={t(shown.label)} showDuration={false} />
      <div
        role="timer"
        className={cn(
          'font-semibold text-6xl tabular-nums tracking-tight',
          !isRecording && 'text-muted-foreground transition-colors',
        )}
      >
        {recordingTime}
      </div>
      <QmMicrophone isDisplayToggleBtn={false} isDisplayVoice={isRecording} volume={volume} isFullWidth />
    </div>
  )
}
