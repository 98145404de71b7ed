/*
 * Draws the footer buttons for a recording that runs or is paused, and passes clicks up through
 * callbacks without changing any state itself. While a save is under way, cancel and pause are
 * disabled and stop shows its loading state.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingStatus } from '@shared/types/enums'
import { useInheritedFocus } from './use-inherited-focus'

interface RecordingButtonsProps {
  status: RecordingStatus
  isSaving: boolean
  onPause(): void
  onResume(): void
  /**
   * The cancel button passes true, the stop button passes nothing.
   */
  onStop(isCancel?: boolean): unknown
}

/** What can be done with a recording that runs. One that is paused can only be kept. */
export function RecordingButtons({ status, isSaving, onPause, onResume, onStop }: RecordingButtonsProps) {
  // Any other status is treated as paused: cancel disappears and the middle button resumes instead
  // of pausing.
  const isRecording = status === RecordingStatus.Recording
  const { cancel, pause, resume, stop } = I18nKey.common
  const pauseButton = useInheritedFocus()
  return (
    <>
      {isRecording && (
        <QmButton size="md" variant="careful" label={cancel} disabled={isSaving} onClick={() => onStop(true)} />
      )}
      <QmButton
        ref={pauseButton}
        size="md"
        variant="outline"
        label={isRecording ? pause : resume}
        disabled={isSaving}
        ignoresDoubleClick
        onClick={isRecording ? onPause : onResume}
      />
      <QmButton
        size="md"
        variant="destructive"
        label={stop}
        loading={isSaving}
        ignoresDoubleClick
        onClick={() => onStop()}
      />
    </>
  )
}
