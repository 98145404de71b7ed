import { useGlobalRealtimeData } from '@renderer/store/live/global.store'
import { useSessionMicrophone } from '../dialog/use-session-microphone'
import { usePageSession } from '../session/use-page-session'
import { globalRecorder, globalSession } from './global-session'

/** For the dialog of the whole system, which stays open as long as its session runs. */
export function useGlobalSession(): void {
  const { runningInfo, isAsrModel, isWindowOpened } = useGlobalRealtimeData()
  const { status, audioPath, isStarting } = runningInfo
  usePageSession(globalSession, { status, audioPath, isStarting, isAsrModel })
  useSessionMicrophone({ scope: 'global', active: isWindowOpened, audioPath, recorderApp: globalRecorder })
}
