/*
 * Does the chores of the window that draw nothing: it starts the theme, holds back the native
 * context menu, binds F1, reloads the lists for the current space and sends translated texts to
 * the main process. Three effects with separate triggers share the work: one runs at mount, one
 * for each new space id and one for each new translator. Requests run unawaited, and only the
 * lists have a follow-up, which starts when they have settled.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { reloadLinks } from '@renderer/features/link/reload-links'
import { useNoteSpeakerDiarizationProgressBinding } from '@renderer/features/tasks/use-note-speaker-diarization'
import { useSpeakerDiarizationTaskRunner } from '@renderer/features/tasks/use-speaker-diarization-task-runner'
import { followSpace } from '@renderer/features/watch/watch-current-space'
import { ipcAction } from '@renderer/ipc/action'
import { openSupportPage } from '@renderer/services/crash/crash-escape'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import { OBS_LOGGER } from '@renderer/services/log'
import { useAiStore } from '@renderer/store/ai.store'
import { useDictationHistoryStore } from '@renderer/store/dictation/dictation-history.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useThemeStore } from '@renderer/store/theme.store'
import { I18nKey } from '@shared/i18n/keys'
import { Windows } from '@shared/types/windows'
import i18next from 'i18next'
import { useEffect } from 'react'
import { useHotkeys } from 'react-hotkeys-hook'

/** The bridge logs a failed request, and none of these leaves the user anything to do about it. */
const withoutWaiting = (...requests: Promise<unknown>[]) => void Promise.allSettled(requests)

/**
 * The event goes on to its other listeners, since only the default menu is held back. closest also
 * matches the target itself, so the marker may sit on the clicked element or on an ancestor.
 */
function guardContextMenu(event: MouseEvent): void {
  const bringsOwnMenu = event.target instanceof Element && event.target.closest('[data-content-menu]')
  if (!bringsOwnMenu) event.preventDefault()
}

function openDocumentation(): void {
  OBS_LOGGER.info({ event: 'global_work.docs.open' })
  withoutWaiting(openSupportPage())
}

export function useGlobalWork(): void {
  const t = useI18n()
  const spaceId = useSpaceStore((store) => store.currentSpaceId)
  useSpeakerDiarizationTaskRunner()
  useNoteSpeakerDiarizationProgressBinding()

  useEffect(() => {
    OBS_LOGGER.debug({ event: 'global_work.context_menu.disabled' })
    withoutWaiting(useThemeStore.getState().actions.init())
    // The capture flag has to be the same when the listener is removed, or the browser would not
    // find it and the guard would outlive the component.
    document.addEventListener('contextmenu', guardContextMenu, true)
    return () => document.removeEventListener('contextmenu', guardContextMenu, true)
  }, [])

  useHotkeys('f1', openDocumentation, { preventDefault: true })

  useEffect(() => {
    OBS_LOGGER.info({ event: 'global_work.space.switch', context: { spaceId } })
    // The loads start side by side, because each call is made while the array is being built.
    const lists = [
      useMediaStore.getState().actions.loadList(),
      reloadLinks(),
      useAiStore.getState().actions.loadList(),
      useDictationHistoryStore.getState().actions.loadRecentList(),
    ]
    // allSettled lets followSpace run even when a list failed to load; with Promise.all a single
    // failure would keep it from starting.
    void Promise.allSettled(lists).then(followSpace)
  }, [spaceId])

  // The main process has no translator from this hook, so it is handed finished texts. The effect
  // depends on t alone, and i18next.language is read at the moment it runs.
  useEffect(() => {
    withoutWaiting(
      ipcAction.i18nUtils.setQuitConfirm({
        title: t(I18nKey.backend.quitConfirm.title),
        message: t(I18nKey.backend.quitConfirm.message),
        buttons: [t(I18nKey.common.confirm), t(I18nKey.common.cancel)],
      }),
      ipcAction.windows.updateWindowTitle(t(I18nKey.app.title), Windows.MainWindow),
      ipcAction.tray.updateTrayLanguage(normalizeSupportedLanguage(i18next.language)),
    )
  }, [t])
}
