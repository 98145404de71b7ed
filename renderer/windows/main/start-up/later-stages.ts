import { startStoredDictation } from '@renderer/features/dictation/switch/dictation-switch'
import { startWatching } from '@renderer/features/watch/watch-current-space'
import { OBS_LOGGER } from '@renderer/services/log'
import { useAiPromptStore } from '@renderer/store/ai-prompt.store'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { useUserStore } from '@renderer/store/user.store'
import { useYtDlpStore } from '@renderer/store/ytdlp.store'
import { withTimeout } from '@shared/utils/with-timeout'
import { refreshModelManifestsIfStale } from './model-manifests'

import { runStage, type UpdateProgress } from './stages'

// The stages behind the first screen. They are a module of their own, so that the screen need not wait for it.

/** A change of language runs the stages again. What lasts as long as the page must not start anew then. */
function once(start: () => unknown): () => unknown {
  let hasStarted = false
  return () => {
    if (hasStarted) return undefined
    hasStarted = true
    return start()
  }
}

const startDictationOnce = once(startStoredDictation)
const startWatchingOnce = once(startWatching)

/** Time for the model inventory and the first page to arrive behind the loading screen. */
const HIDE_LOADING_SCREEN_MS = 800
const SERVER_CHECKS_MS = 2000

/** The user's data, loaded once the interface is up. */
export function runSecondaryStage(updateProgress: UpdateProgress): Promise<void> {
  return runStage('Secondary', [
    () => updateProgress(60, 'secondary'),
    useSpaceStore.getState().actions.loadList,
    () => updateProgress(70),
    useAiPromptStore.getState().actions.loadList,
    () => updateProgress(80),
    useAiServiceStore.getState().actions.loadList,
  ])
}

/** Both may be slow to answer, and neither may hold the start up for long. */
async function askServers(): Promise<void> {
  const answers = Promise.allSettled([
    useUserStore.getState().actions.refresh(),
    useYtDlpStore.getState().actions.refreshStatus(),
  ])
  const { timedOut } = await withTimeout(answers, SERVER_CHECKS_MS)
  if (!timedOut) return
  const message = 'Background checks exceeded timeout; continuing startup'
  OBS_LOGGER.info({ event: 'app.init.background.late-checks', message })
}

/** What can wait for idle time. */
export function runBackgroundStage(updateProgress: UpdateProgress): Promise<void> {
  return runStage('Background', [
    () => updateProgress(90, 'background'),
    () => void refreshModelManifestsIfStale('startup'),
    askServers,
    () => updateProgress(100, 'completed'),
    () => setTimeout(() => window.loadingAPI?.hideLoadingScreen(), HIDE_LOADING_SCREEN_MS),
    () => useConfigStore.getState().actions.reloadDownloadedModels(),
    startDictationOnce,
    () => useTranslationStore.getState().actions.reloadDownloadedModels(),
    startWatchingOnce,
  ])
}
