import { useRecordingRecoveryStore } from '@renderer/store/recording/recovery.store'
import { useEffect } from 'react'

/**
 * Looks for interrupted recordings at the window's start. Answers whether that is over and dealt with: until then,
 * other start-up dialogs wait.
 */
export function useRecoveryCheck(): boolean {
  const isOver = useRecordingRecoveryStore((store) => store.hasCheckedStartup && !store.isDialogOpen)
  useEffect(() => {
    void useRecordingRecoveryStore.getState().actions.checkPendingSessions()
  }, [])
  return isOver
}
