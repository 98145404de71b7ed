/*
 * Runs a set of refreshes ten seconds after mount and then every half hour: the app update, the
 * downloader status, model manifests, the account, model lists and dictation prompts. A tick
 * starts its steps without waiting for them, so a slow or failing one holds up no other. Results
 * land in the stores, which the steps reach through getState because they run outside React. The
 * return of the network refreshes the model manifests alone.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { useUpdaterStore } from '@renderer/store/updater.store'
import { useUserStore } from '@renderer/store/user.store'
import { useYtDlpStore } from '@renderer/store/ytdlp.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useEffect } from 'react'
import { refreshModelManifestsIfStale } from './start-up/model-manifests'

/**
 * In milliseconds: 30 * 60 000 = 1 800 000. It is both the gap between ticks and the age at which
 * the downloader status counts as old.
 */
export const INTERVAL_TASK = 30 * 60_000

/** The first tick brings the update check, which should neither slow the start nor wait half an hour. */
export const FIRST_TICK_MS = 10_000

/** The main process checks once in its run. Its later, empty answers leave the version found then as it is. */
async function checkForUpdate(): Promise<void> {
  // Each missing piece ends the check quietly: a disabled updater, an empty answer or an answer
  // without a version leaves the store untouched.
  if (!(await ipcAction.updater.isEnabled())) return
  const version = (await ipcAction.updater.init())?.updateInfo.version
  if (version) useUpdaterStore.getState().actions.init(version)
}

/**
 * Handles rejections only, so a step has to report failure through its promise. One that threw
 * before returning it would end the tick and skip the steps after it.
 */
function warnOnFailure(step: Promise<unknown>, event: string, message: string): void {
  step.catch((error) => OBS_LOGGER.warn({ event, message, extra: { error: tryGetErrorMessage(error) } }))
}

/** The start has just asked when the first tick comes. */
async function checkDownloader(): Promise<void> {
  const { status, actions } = useYtDlpStore.getState()
  // A status that is missing or was never checked counts as time 0 and is therefore due. One
  // checked 10 s ago gives 10 000, below 1 800 000, and is left alone.
  if (Date.now() - (status?.lastCheckedAt ?? 0) >= INTERVAL_TASK) await actions.refreshStatus()
}

function tick(): void {
  OBS_LOGGER.info({ event: 'periodic.tasks.run', message: 'Running periodic background tasks' })
  // Development builds skip the update check but keep the other steps. An onLine of true does not
  // prove that a server can be reached, so failures are still caught.
  if (navigator.onLine && !CONFIG.isDevelopment) {
    warnOnFailure(checkForUpdate(), 'periodic.tasks.update-check', 'Failed to check for updates')
  }
  if (navigator.onLine) {
    warnOnFailure(checkDownloader(), 'periodic.tasks.ytdlp-check', 'Failed to check yt-dlp updates')
  }
  // From here on the steps are started whether or not the browser reports a connection.
  void refreshModelManifestsIfStale('periodic')
  const checkingAccount = useUserStore.getState().actions.refresh()
  warnOnFailure(checkingAccount, 'periodic.tasks.account-refresh', 'Failed to refresh the account')
  const reloadingModels = useConfigStore.getState().actions.reloadDownloadedModels()
  warnOnFailure(reloadingModels, 'periodic.tasks.config-models.reload', 'Failed to reload config models')
  const reloadingTranslators = useTranslationStore.getState().actions.reloadDownloadedModels()
  warnOnFailure(reloadingTranslators, 'periodic.tasks.translation-models.reload', 'Failed to reload translation models')
  const loadingPrompts = useDictationRuntimeStore.getState().actions.loadAiPrompts()
  warnOnFailure(loadingPrompts, 'periodic.tasks.dictation-prompts.load', 'Failed to load dictation prompts')
}

/** Keeps the window's view of slowly changing things fresh. */
export function usePeriodicTasks(): void {
  useEffect(() => {
    const onOnline = () => void refreshModelManifestsIfStale('network-restored')
    // Both timers count from mount, so ticks come at 10 s, 30 min, 60 min and so on. The cleanup
    // has to clear both, since the first may still be pending when the component goes.
    const firstTick = setTimeout(tick, FIRST_TICK_MS)
    const laterTicks = setInterval(tick, INTERVAL_TASK)
    window.addEventListener('online', onOnline)
    return () => {
      clearTimeout(firstTick)
      clearInterval(laterTicks)
      window.removeEventListener('online', onOnline)
    }
  }, [])
}
