import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import type { DictationHabits } from '@shared/dictation/system'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { type StreamingInputResult, StreamingTextInputManager } from './streaming-text-input-manager'

const UNKNOWN: StreamingInputResult = { success: false, inputtedText: '', fallbackToClipboard: false }

/** The texts that are typed while they are still being written, each under the name that its page gave it. */
export class StreamingSessions {
  /** Counts for the texts that begin from now on. */
  typingMethod: DictationHabits['typingMethod'] = 'direct'
  private readonly sessions = new Map<string, StreamingTextInputManager>()

  /** False when the name is taken, or nothing can be typed. */
  async start(sessionId: string): Promise<boolean> {
    const log = { event: 'dictationsystemaction.streaming-session', context: { sessionId } }
    if (this.sessions.has(sessionId)) {
      OBS_LOGGER.warn({ ...log, message: 'Session already exists' })
      return false
    }
    const session = new StreamingTextInputManager(sessionId, { typingMethod: this.typingMethod })
    session.setCallbacks({
      onError: (error) => {
        OBS_LOGGER.error({ event: 'dictationsystemaction.streaming-input-error', context: { sessionId, error } })
        syncDispatchAction.sendMessageToWindow(Windows.MainWindow, Channel.StreamingInputError, { sessionId, error })
      },
      onAbort: () => {
        syncDispatchAction.sendMessageToWindow(Windows.MainWindow, Channel.StreamingInputAborted, { sessionId })
      },
    })
    // Taken before the wait, so that no second session gets the name meanwhile.
    this.sessions.set(sessionId, session)
    if (await session.initialize()) {
      OBS_LOGGER.info({ ...log, message: 'Session started' })
      return true
    }
    OBS_LOGGER.error({ ...log, message: 'Session could not be started' })
    this.forget(session)
    return false
  }

  /** Resolves when the text is kept, and typed if that made a batch full. */
  async push(sessionId: string, text: string): Promise<void> {
    await this.sessions.get(sessionId)?.addText(text)
  }

  /** Resolves when all is typed. */
  async end(sessionId: string): Promise<StreamingInputResult> {
    const session = this.sessions.get(sessionId)
    if (!session) return UNKNOWN
    const result = await session.end()
    this.forget(session)
    const { success, inputtedText, fallbackToClipboard } = result
    const context = { sessionId, success, inputtedLength: inputtedText.length, fallbackToClipboard }
    OBS_LOGGER.info({ event: 'dictationsystemaction.streaming-session', message: 'Session ended', context })
    return result
  }

  abort(sessionId: string): void {
    const session = this.sessions.get(sessionId)
    if (!session) return
    this.forget(session)
    session.abort()
  }

  abortAll(): void {
    for (const sessionId of [...this.sessions.keys()]) this.abort(sessionId)
  }

  private forget(session: StreamingTextInputManager): void {
    if (this.sessions.get(session.sessionId) === session) this.sessions.delete(session.sessionId)
  }
}
