import { ipcAction } from '@renderer/ipc/action'
import type { AppConfig } from '@shared/types/config'
import { isPlyrCustomErrorSentryEvent, logSentryEventToFileLog } from './report-filter'
import type { Reporter } from './reporter'

export type ReporterSettings = Pick<AppConfig, 'hasCrashService' | 'version'>

/** The window's crash reporter. Without a crash service it does nothing, and its library is never loaded. */
export class SentryHelper {
  private config?: ReporterSettings
  private started?: Reporter

  canReport(): boolean {
    return !!this.config?.hasCrashService
  }

  async init(config: ReporterSettings): Promise<void> {
    this.config = config
    if (!this.canReport()) return
    const { startReporter } = await import('./reporter')
    this.started = startReporter(config.version, (report) => {
      if (isPlyrCustomErrorSentryEvent(report)) return null
      logSentryEventToFileLog(report)
      return this.canReport() ? report : null
    })
    // Describing the machine can take seconds, and the window has no reason to wait for it.
    void this.initContext()
  }

  async initContext(): Promise<void> {
    try {
      this.reporter?.setContext('systemInfo', { ...(await ipcAction.utils.getSystemInfo()) })
      const { userInfo } = await ipcAction.user.getUserData()
      if (userInfo?.userId) this.reporter?.setContext('userInfo', { userId: userInfo.userId })
    } catch {
      // The bridge has logged the failure; reports are still useful without the machine's description.
    }
  }

  captureException(...report: Parameters<Reporter['captureException']>): void {
    this.reporter?.captureException(...report)
  }

  captureMessage(message: string): void {
    this.reporter?.captureMessage(message)
  }

  captureEvent(...report: Parameters<Reporter['captureEvent']>): void {
    this.reporter?.captureEvent(...report)
  }

  captureFeedback(...feedback: Parameters<Reporter['captureFeedback']>): void {
    this.reporter?.captureFeedback(...feedback)
  }

  /** Answers whether the form opened. */
  async showReportForm(): Promise<boolean> {
    try {
      const form = await this.reporter?.feedback.createForm()
      form?.appendToDom()
      form?.open()
      return !!form
    } catch {
      return false
    }
  }

  private get reporter(): Reporter | undefined {
    return this.canReport() ? this.started : undefined
  }
}

export const sentryHelper = new SentryHelper()
