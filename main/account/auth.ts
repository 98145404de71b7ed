import { type AuthRecord, configStore, type UserInfo } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'
import { getSystemInfo } from '@main/core/system-info'
import { tryGetErrorMessage } from '@shared/log/errors'
import { renew, serverJsonRequest, serverPost } from './server-client'

const listeners = new Set<() => void>()

let signInCount = 0

/** From now on the server's answers about an earlier sign-in say nothing about this one. */
export function beginSession(): void {
  signInCount++
  configStore.setUserInfo(null)
}

/** Calls the listener whenever the server has told whose account this is. */
export const onUserInfo = (listener: () => void) => void listeners.add(listener)

/** What the account server knows of a sign-in. */
export const auth = {
  /** Buys the application's own tokens with the one that the web site handed over. */
  async getAppToken(refreshToken: string): Promise<AuthRecord> {
    try {
      return await serverPost<AuthRecord>('/api/v1/auth/refresh-app', { ...(await getSystemInfo()) }, refreshToken)
    } catch (error) {
      const context = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'auth', message: 'Get app token failed', context })
      throw error
    }
  },

  /** Takes the tokens, which the application has forgotten by then. */
  async userLogout(forgotten: AuthRecord): Promise<void> {
    const { token } = forgotten.tokenExpires < Date.now() ? await renew(forgotten) : forgotten
    await serverPost('/api/v1/auth/logout', undefined, token)
  },

  async getUserInfo(): Promise<UserInfo | undefined> {
    if (!configStore.getValue('auth')) return undefined
    const session = signInCount
    try {
      const { userId, email } = await serverJsonRequest<UserInfo>('/api/v1/me', { withAuth: true })
      if (session !== signInCount) return undefined
      const userInfo = { userId: String(userId), email: String(email ?? '') }
      configStore.setUserInfo(userInfo)
      for (const listener of listeners) listener()
      return userInfo
    } catch (error) {
      OBS_LOGGER.warn({ event: 'auth', message: 'Get user info failed', context: { error: tryGetErrorMessage(error) } })
      return undefined
    }
  },
}
