import { useDictationRuntimeSelector } from '@renderer/store/dictation/dictation-runtime.store'
import { RunningStatus } from '@shared/types/enums'
import { DictationConfigWarning } from './status'
import { useRestart } from './use-restart'

/** While dictation still uses other settings than those on the screen, the way to change that. */
export function PendingChanges() {
  const { status, pending, isProcessing } = useDictationRuntimeSelector()
  const { isApplying, restart } = useRestart()
  return (
    <DictationConfigWarning
      isRunning={status !== RunningStatus.Closed}
      hasPendingChanges={pending}
      onApply={restart}
      isApplying={isApplying || isProcessing}
    />
  )
}
