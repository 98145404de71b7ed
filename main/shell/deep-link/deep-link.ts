import { getMainWindow } from '@main/core/events/open-windows'
import { appLanguage } from '@main/core/language'
import type { OperationCollector } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { app, dialog } from '@platform'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import { parseDeepLinkUrl } from './parse-deep-link'

export interface AccountService {
  /** Whether the user began a sign-in in the application, so that a link is expected. */
  isSignInPending(): boolean
  /** Tells the windows by itself how it went. */
  verifyLogin(refreshToken: string | null): Promise<unknown>
}

/** Without an account service a sign-in link is refused. */
export function handleUrl(url: string | undefined, account?: AccountService): Promise<void> {
  return observeEvent({
    event: 'deep-link.handle-url',
    // The query holds the token, and is no business of the log's.
    context: { url: url?.split(/[?#]/)[0] },
    handler: async (collector) => {
      const fail = (message: string) => collector.end({ status: 'fail', message })
      collector.addMessage('Handling deep link')
      if (!url) return fail('No URL provided for second instance')
      const link = parseDeepLinkUrl(url)
      if (link.type === 'invalid') return fail(`Invalid deep link: ${link.reason}`)
      collector.addContext({ origin: link.origin })
      if (link.type === 'unknown') return fail('Unknown deep link origin')
      if (!account) return fail('There is no account service to sign in to')
      await signIn(account, link.refreshToken, collector)
    },
  })
}

/** Any web site can open such a link, with a stranger's token in it: one that nobody expects needs the user's yes. */
async function signIn(account: AccountService, refreshToken: string | null, collector: OperationCollector) {
  app.focus()
  if (refreshToken && !account.isSignInPending()) {
    const question = getI18nTexts(appLanguage.current).signInQuestion
    const box = { ...question, type: 'question', defaultId: 1, cancelId: 1, parent: getMainWindow() } as const
    const { response } = await dialog.showMessageBox(box)
    if (response !== 0) return collector.end({ status: 'cancel', message: 'Login link declined' })
  }
  await account.verifyLogin(refreshToken)
  collector.end({ status: 'success', message: 'Login link handled' })
}
