import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { adjustForScreenBounds, calculateWindowPosition, displayAt } from '@main/dictation/cli/window-placement'
import { notifyCopied } from '@main/dictation/typing/notify-copied'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import type { ScreenPoint } from '@shared/dictation/helper-protocol'
import { getDictationNoticeSize, getDictationWindowSize } from '@shared/dictation/window-sizes'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'

/** How long an error stays beside the text cursor. */
const SHOW_ERROR_MS = 4000

/** The window beside the text cursor speaks of one dictation: the last that began. */
export class DictationPill {
  readonly window = DictationWindowManager.shared
  /** The text shows while it is spoken. */
  showsText = false
  private shown?: { dictation: object; cursor: ScreenPoint }

  /** Beside the text cursor, and on its screen. */
  placeFor(cursor: ScreenPoint, size = getDictationWindowSize(this.isRealtime())): ScreenPoint {
    return adjustForScreenBounds(calculateWindowPosition(cursor, size), size, displayAt(cursor).bounds)
  }

  async show(dictation: object, cursor: ScreenPoint): Promise<void> {
    this.shown = { dictation, cursor }
    await this.window.showAt(this.placeFor(cursor), { realtimeDictation: this.isRealtime() })
  }

  speaksOf(dictation?: object): boolean {
    return dictation !== undefined && this.shown?.dictation === dictation
  }

  showHearing(isOn: boolean): void {
    if (isOn) this.window.startRecording()
    else this.window.stopRecording()
    syncDispatchAction.sendMessageToWindow(Windows.MainWindow, Channel.DictationHearing, { isOn })
  }

  showError(dictation: object, error: string): void {
    if (!this.speaksOf(dictation)) return
    this.window.showError(error)
    this.window.hideAfter(SHOW_ERROR_MS)
  }

  /** Where the user looks, or in a notification once the next dictation shows there. */
  async tellCopied(dictation?: object): Promise<void> {
    const { shown } = this
    if (shown && this.speaksOf(dictation) && this.window.isCreated()) {
      this.window.showCopied(this.placeFor(shown.cursor, getDictationNoticeSize()))
    } else await notifyCopied()
  }

  private isRealtime(): boolean {
    return this.window.isRealtimeMode() || this.showsText
  }
}
