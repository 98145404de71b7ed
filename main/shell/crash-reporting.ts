import { onUserInfo } from '@main/account/auth'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { reportLoggedProblemsTo } from '@main/core/logger'
import { getSystemInfo } from '@main/core/system-info'
import type { Event as Report, Scope } from '@sentry/core'
import { BUILD } from '@shared/build-settings'

/** Reports only in a release build that was given a crash service. Otherwise it does nothing, and loads nothing. */
export class SentryHelper {
  private scope?: Promise<Scope>

  async init(): Promise<void> {
    if (!CONFIG.hasCrashService) return
    this.scope ??= import('./crash-client').then((client) =>
      client.startCrashClient(BUILD.crashServiceDsn, CONFIG.version),
    )
    reportLoggedProblemsTo((report) => this.captureEvent(report))
    onUserInfo(() => this.initContext())
    await this.initContext()
  }

  async initContext(): Promise<void> {
    const scope = await this.scope
    if (!scope) return
    const { version, isStaging, isPacked, isProduction, isDevelopment } = CONFIG
    const userId = configStore.getValue('userInfo')?.userId
    if (userId) scope.setContext('userInfo', { userId })
    scope.setContext('config', { version, isStaging, isPacked, isProduction, isDevelopment })
    const { gpu, ...machine } = await getSystemInfo()
    const joined = Object.entries(gpu).map(([name, values]) => [name, values.join(',')])
    scope.setContext('systemInfo', { ...machine, gpu: Object.fromEntries(joined) })
  }

  captureException(error: unknown): void {
    this.capture((scope) => scope.captureException(error))
  }

  captureMessage(message: string): void {
    this.capture((scope) => scope.captureMessage(message))
  }

  captureEvent(report: Report): void {
    this.capture((scope) => scope.captureEvent(report))
  }

  captureFeedback(feedback: { message: string; name?: string }): void {
    this.captureEvent({ type: 'feedback', level: 'info', contexts: { feedback } })
  }

  private capture(send: (scope: Scope) => void): void {
    this.scope?.then(send).catch((error) => console.error('[SENTRY_HELPER] Failed to load helper:', error))
  }
}

export const sentryHelper = new SentryHelper()
