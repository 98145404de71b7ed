import { i18nT } from '@renderer/components/text/use-i18n'
import { initConfig } from '@renderer/config/config'
import { listenManyIPC } from '@renderer/ipc/listen'
import { registerE2EImporter } from '@renderer/windows/automation'
import { serializeErrorForLog } from '@shared/log/errors'
import type { PageConfig } from '@shared/types/config'
import { IpcMainSendType } from '@shared/types/ipc'
import i18next from 'i18next'
import { sentryHelper } from '../services/crash/sentry-helper'
import { renderChildWindowStartupError } from '../services/crash/startup-error-panel'
import { changeAppLanguage } from '../services/i18n/i18n'
import { initLog, OBS_LOGGER } from '../services/log'
import { flushBeforeLeaving } from '../services/pending-saves'

/** What every window does first: the automation hook, its configuration, crash reports and the log. */
export async function startWindowCore(): Promise<PageConfig> {
  registerE2EImporter()
  flushBeforeLeaving()
  const config = await initConfig()
  await sentryHelper.init(config)
  initLog({ isPacked: config.isPacked, appVersion: config.version })
  return config
}

export function reportStartupFailure(error: unknown, entryFile: string): void {
  const tags = { file: entryFile, window: window._CUSTOM_WINDOW_NAME }
  OBS_LOGGER.error({ event: 'window.startup', context: tags, extra: { error: serializeErrorForLog(error) } })
  sentryHelper.captureException(error, { level: 'fatal', tags })
}

export function pageRoot(): HTMLElement {
  const root = document.getElementById('root')
  if (!root) throw new Error('The page has no root element')
  return root
}

interface ChildWindow {
  entryFile: string
  /** The translation key of the window's title. */
  name: string
  /** The one that names it on the panel of a failed start. */
  title: string
  /** Called once texts and log are ready. */
  render?(root: HTMLElement): unknown
}

/** Starts a window other than the main one. From then on it follows the language chosen there. */
export async function startChildWindow({ entryFile, name, title, render }: ChildWindow): Promise<void> {
  try {
    const { language } = await startWindowCore()
    listenManyIPC({
      // A language that fails to load leaves the window in the one it has.
      [IpcMainSendType.MenuLanguageChange]: (language: string) => changeAppLanguage(language).catch(() => {}),
    })
    i18next.on('languageChanged', () => {
      document.title = i18nT(name)
    })
    await changeAppLanguage(language)
    await render?.(pageRoot())
  } catch (error) {
    reportStartupFailure(error, entryFile)
    renderChildWindowStartupError(pageRoot(), { title, error })
  }
}
