import type { MessageBoxOptions } from '@platform'

/** The second button calls the quit off. */
export const CANCEL_QUIT = 1

export interface QuitConfirmTexts {
  title?: string
  message?: string
  buttons?: [confirm: string, cancel: string]
}

/** The main process translates nothing, so the main window hands over the texts of the quit question. */
export class I18nUtils {
  quitConfirm: MessageBoxOptions = {
    type: 'question',
    title: 'Confirm',
    message: 'Are you sure you want to quit?',
    buttons: ['Yes', 'Cancel'],
    defaultId: CANCEL_QUIT,
    cancelId: CANCEL_QUIT,
  }

  setQuitConfirm(texts: QuitConfirmTexts): void {
    this.quitConfirm = { ...this.quitConfirm, ...texts }
  }
}

export const i18nUtils = new I18nUtils()
