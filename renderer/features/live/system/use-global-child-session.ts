import { toRunningStatus, useRealtimeSessionProjection } from '@renderer/features/live/session/use-session-projection'
import { useGlobalRealtimeActions } from '@renderer/store/live/global.store'

/**
 * Has this window's copy of the store follow the session's text and status. The translation switch does not come this
 * way: it is the main window's, and reaches the floating one with the other settings.
 */
export function useGlobalRealtimeChildSession() {
  const actions = useGlobalRealtimeActions()
  const { latestTranscribe, sessionStatus, notice } = useRealtimeSessionProjection({
    scope: 'global',
    setContentSnapshot: actions.setContentSnapshot,
    appendSegments: actions.appendSegments,
    addTranslations: actions.addTranslations,
    setPendingTranslationIds: actions.setPendingTranslationIds,
    onStatusChange: (status) => actions.setSessionStatus(toRunningStatus(status)),
  })
  return { latestTranscribe, notice, sessionStatus: toRunningStatus(sessionStatus) }
}
