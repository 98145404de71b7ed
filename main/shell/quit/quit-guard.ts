import { getMainWindow } from '@main/core/events/open-windows'
import { appLanguage } from '@main/core/language'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { app, dialog } from '@platform'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import { CANCEL_QUIT, i18nUtils } from './i18n-utils.action'
import { RUNNING_WORK, stopRunningWork } from './running-work'

/** What else somebody would miss, though no work runs. */
interface Losses {
  dictationKey?: boolean
}

export class QuitGuard {
  /** True once quitting is decided, for good. Only then does the main window let itself be closed. */
  isCloseApp = false
  /** True from the moment at which the work is stopped for that. */
  isStopping = false
  /** While the main window stores what the work has left, it stays whatever the user presses. */
  isSaving = false
  private asking?: Promise<boolean>

  /**
   * Asks the user while work runs and, unless they cancel, stops that work. It does not quit by itself.
   * A failure answers true: nothing that is broken may keep the user from leaving.
   */
  async confirmCloseApp(losses: Losses = {}): Promise<boolean> {
    try {
      // The box does not block the window, so its close button can be pressed again meanwhile.
      this.asking ??= this.askAndStop(losses).finally(() => {
        this.asking = undefined
      })
      return await this.asking
    } catch (error) {
      const errMsg = tryGetErrorMessage(error)
      OBS_LOGGER.error({
        event: 'app.confirm-close-error',
        message: `confirmCloseApp error:${errMsg}`,
        context: { errMsg },
        extra: { error: serializeErrorForLog(error) },
      })
      return true
    }
  }

  async confirmAndQuit(losses?: Losses): Promise<void> {
    if (await this.confirmCloseApp(losses)) this.quit()
  }

  quit(): void {
    this.isCloseApp = true
    app.quit()
  }

  private askAndStop(losses: Losses): Promise<boolean> {
    return observeOperation({
      event: 'app.confirm-close',
      handler: async (collector) => {
        const running: Record<string, boolean> = {}
        for (const [name, work] of Object.entries(RUNNING_WORK)) running[name] = await work.isRunning()
        collector.addContext({ ...running, ...losses })

        const isWorking = Object.values(running).includes(true)
        if (isWorking || losses.dictationKey) {
          collector.addMessage('Quit confirmation required')
          const { quitConfirm } = i18nUtils
          const texts = getI18nTexts(appLanguage.current).backend.quitConfirm
          const { title, unsavedEdits, unsavedWords, dictationKey } = texts
          const reasons = [
            running.edits && unsavedEdits,
            running.words && unsavedWords,
            losses.dictationKey && dictationKey,
            // Some desktops hide the title, and the buttons answer it.
            isWorking ? quitConfirm.message : title,
          ]
          const message = reasons.filter(Boolean).join('\n')
          const { response } = await dialog.showMessageBox({ ...quitConfirm, message, parent: getMainWindow() })
          if (response === CANCEL_QUIT) {
            collector.end({ status: 'cancel', message: 'Quit canceled by user' })
            return false
          }
          collector.addMessage('Quit confirmed by user')
        }
        this.isStopping = true
        await stopRunningWork()
        collector.end({ status: 'success', message: 'Quit confirmed, services stopped' })
        return true
      },
    })
  }
}

export const quitGuard = new QuitGuard()
