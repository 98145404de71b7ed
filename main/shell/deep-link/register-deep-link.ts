import { CONFIG } from '@main/core/config'
import { restoreMainWindow } from '@main/core/events/open-windows'
import { app } from '@platform'
import { findDeepLinkUrl } from './parse-deep-link'

/** A second start brings the main window forward. A link that comes early waits for the end of start-up. */
export function registerDeepLink(started: Promise<void>): void {
  const open = async (url: string) => {
    await started
    const [{ handleUrl }, { userAction }] = await Promise.all([
      import('./deep-link'),
      import('@main/account/user.action'),
    ])
    await handleUrl(url, CONFIG.hasAccount ? userAction : undefined)
  }
  app.on('open-url', open)
  app.on('second-instance', (commandLine) => handleSecondInstanceLaunch(commandLine, open))
}

/** Answers whether the command line held a link. */
function handleSecondInstanceLaunch(commandLine: string[], handleUrl: (url: string) => Promise<void>): boolean {
  restoreMainWindow()
  const url = findDeepLinkUrl(commandLine)
  if (url) void handleUrl(url)
  return url !== undefined
}
