import { CONFIG } from '@main/core/config'
import { configStore, type UserInfo } from '@main/core/config-store'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { shell } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { auth, beginSession } from './auth'

/** A sign-in link is expected for this long after the user asked for the sign-in page. */
const SIGN_IN_WINDOW_MS = 10 * 60 * 1000

export function buildLoginUrl(websiteUrl = CONFIG.websiteUrl): string {
  const url = new URL('/auth/app', websiteUrl)
  url.searchParams.set('from', 'app')
  return url.href
}

/** The user signs in on the web site, which hands the application a token by a link. No token ever reaches a page. */
export class UserAction {
  private expectedUntil = 0

  async login(): Promise<void> {
    if (!CONFIG.hasAccount) throw new Error(I18nKey.error.pleaseTryAgain)
    this.expectedUntil = Date.now() + SIGN_IN_WINDOW_MS
    await shell.openExternal(buildLoginUrl())
  }

  /** Counts for one link: a second one needs the user's yes again. */
  isSignInPending(): boolean {
    const isPending = Date.now() < this.expectedUntil
    this.expectedUntil = 0
    return isPending
  }

  verifyLogin(refreshToken?: string | null): Promise<boolean> {
    return observeOperation({
      event: 'user.verify-login',
      handler: async (operation) => {
        syncDispatchAction.dispatch(IpcMainSendType.UserLoginStart)
        if (!refreshToken) {
          operation.end({ status: 'fail', message: 'Missing refresh token' })
          syncDispatchAction.dispatch(IpcMainSendType.UserLoginFailed)
          return false
        }
        try {
          const { token, tokenExpires, ...reply } = await auth.getAppToken(refreshToken)
          operation.addContext({ tokenExpires })
          configStore.setAuthToken({ token, refreshToken: reply.refreshToken, tokenExpires })
          beginSession()
          syncDispatchAction.dispatch(IpcMainSendType.UserLoginSuccess)
          operation.end({ status: 'success', message: 'Login verified' })
          return true
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          operation.end({ status: 'fail', message: 'Token exchange failed', extra })
          // Whoever is signed in stays so: only a link that works takes their place.
          syncDispatchAction.dispatch(IpcMainSendType.UserLoginFailed)
          return false
        }
      },
    })
  }

  async logout(): Promise<void> {
    const forgotten = configStore.getValue('auth')
    configStore.setAuthToken(null)
    beginSession()
    syncDispatchAction.dispatch(IpcMainSendType.UserLogout)
    // Nobody waits for a server that may be silent.
    if (CONFIG.hasAccount && forgotten?.token) void auth.userLogout(forgotten).catch(this.noteUnheardLogout)
  }

  /** Asks the server anew. When it cannot be reached, the stored record stays. */
  async refreshUserData(): Promise<void> {
    if (CONFIG.hasAccount) await auth.getUserInfo()
  }

  /** Signed in means that tokens are stored, whether or not the server has told the e-mail address yet. */
  getUserData(): { userInfo?: UserInfo } {
    if (!CONFIG.hasAccount || !configStore.getValue('auth')) return {}
    return { userInfo: configStore.getValue('userInfo') ?? { userId: '', email: '' } }
  }

  private noteUnheardLogout(error: unknown): void {
    const message = 'Logout request failed, clearing local auth token'
    OBS_LOGGER.warn({ event: 'user.logout', message, context: { error: tryGetErrorMessage(error) } })
  }
}

export const userAction = new UserAction()
