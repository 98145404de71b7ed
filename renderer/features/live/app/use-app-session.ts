import { useRealtimeAppData } from '@renderer/store/live/app.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { useSessionMicrophone } from '../dialog/use-session-microphone'
import { usePageSession } from '../session/use-page-session'
import { appRecorder, appSession } from './app-session'

/** For the dialog of one program, which stays open as long as its session runs. */
export function useAppSession(): void {
  const { runningInfo, isAsrModel } = useRealtimeAppData()
  const { status, audioPath, isStarting } = runningInfo
  usePageSession(appSession, { status, audioPath, isStarting, isAsrModel })
  useSessionMicrophone({ scope: 'app', active: isLiveStatus(status), audioPath, recorderApp: appRecorder })
}
