import { ROUTER_PATH } from '@renderer/config/router-path'
import { useConfigStore } from '@renderer/store/config.store'
import { runWhenIdle } from '@renderer/utils/idle'
import { findPage } from '@renderer/windows/main/router/pages'
import { useEffect, useState } from 'react'
import { type InitializationPhase, runCriticalStage, type UpdateProgress } from './stages'
import { useInitDevices } from './use-init-devices'

export interface InitializationStatus {
  phase: InitializationPhase
  /** True from the end of the critical stage on, whether that succeeded or not. */
  isUIReady: boolean
  progress: number
}

/** Runs the three stages of the start, and again after each change of language, with the interface staying up. */
export function useAppInitialization(): InitializationStatus {
  const [status, setStatus] = useState<InitializationStatus>({ phase: 'critical', isUIReady: false, progress: 0 })
  const language = useConfigStore((store) => store.language)
  useInitDevices()

  useEffect(() => {
    let isReplaced = false
    const updateProgress: UpdateProgress = (progress, phase) => {
      setStatus((last) => ({ ...last, progress, phase: phase ?? last.phase }))
      window.loadingAPI?.updateProgress(progress)
    }
    async function run() {
      await runCriticalStage(updateProgress)
      setStatus({ phase: 'secondary', isUIReady: true, progress: 50 })
      if (isReplaced) return
      // What a screen needs is fetched first. The page itself tells of a failure.
      void findPage(ROUTER_PATH.Home)
        ?.load()
        .catch(() => {})
      const { runBackgroundStage, runSecondaryStage } = await import('./later-stages')
      await runSecondaryStage(updateProgress)
      setStatus({ phase: 'background', isUIReady: true, progress: 85 })
      if (!isReplaced) runWhenIdle(() => void runBackgroundStage(updateProgress))
    }
    void run()
    return () => {
      isReplaced = true
    }
  }, [language])

  return status
}
