import { useCaptureEngineVolumeSync } from '@renderer/features/recording/microphone/capture-engine-volume'
import { isCaptureEnginePath } from '@renderer/features/recording/microphone/use-microphone-routing'
import { registerQuitStep } from '@renderer/services/pending-saves'
import type { LiveRunningInfo } from '@renderer/store/live/live-fields'
import { useEffect } from 'react'
import type { PageSession } from './page-session'
import { shouldEnableRealtimeSessionControlBridge, useRealtimeSessionControlBridge } from './use-session-control-bridge'

interface SessionState extends Pick<LiveRunningInfo, 'status' | 'audioPath'> {
  isStarting?: boolean
  /** The chosen model runs on the ML engine. */
  isAsrModel: boolean
}

/** Keeps a session in touch with the rest of the application. The component must stay as long as the session may run. */
export function usePageSession(session: PageSession, state: SessionState): void {
  const { scope, store } = session.options
  const enabled = shouldEnableRealtimeSessionControlBridge(state)
  useEffect(() => session.listen(), [session])
  // Quitting ends the session, and its note is to be there afterwards.
  useEffect(() => registerQuitStep(session.stored), [session])
  useRealtimeSessionControlBridge({
    enabled,
    scope,
    source: scope,
    engine: state.isAsrModel ? 'sherpa' : 'whisper',
    onPause: () => session.pause(),
    onResume: () => session.resume(),
    onStop: (options) => session.stop(options),
  })
  useCaptureEngineVolumeSync({
    enabled: enabled && isCaptureEnginePath(state.audioPath),
    scope,
    setRunningInfo: (change) => store().setRunningInfo(change),
  })
}
