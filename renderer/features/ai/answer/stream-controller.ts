import { registerQuitStep } from '@renderer/services/pending-saves'
import { I18nKey } from '@shared/i18n/keys'

interface Turn {
  controller: AbortController
  /** Completes when the answer, or as much of it as had come, is stored. */
  isOver: Promise<unknown>
}

/** Why a turn is broken off that nobody has stopped. */
export const QUIT = new Error(I18nKey.aiChat.failure.closed)

/** Sees to it that a chat has one turn at a time: a question, and the answer to it. */
export class StreamController {
  private readonly turns = new Map<number, Turn>()

  /**
   * Stops the chat's answer and waits until it is stored; only then does `prepare` store what the user has done, and
   * `answer` begin. Completes when `prepare` has.
   */
  startStream<Question>(
    chatId: number,
    prepare: () => Promise<Question | undefined>,
    answer: (question: Question, signal: AbortSignal) => Promise<unknown>,
  ): Promise<void> {
    const isFree = this.abortStream(chatId)
    const controller = new AbortController()
    const question = isFree.then(prepare)
    const isOver = question
      .then((asked) => asked !== undefined && answer(asked, controller.signal))
      .catch(() => {})
      .finally(() => {
        if (this.turns.get(chatId)?.controller === controller) this.turns.delete(chatId)
      })
    this.turns.set(chatId, { controller, isOver })
    return question.then(() => {})
  }

  /** Completes when nothing more will be stored for the chat. */
  async abortStream(chatId: number, reason?: Error): Promise<void> {
    const turn = this.turns.get(chatId)
    turn?.controller.abort(reason)
    await turn?.isOver
  }

  async abortAll(reason?: Error): Promise<void> {
    await Promise.all([...this.turns.keys()].map((chatId) => this.abortStream(chatId, reason)))
  }
}

export const streamController = new StreamController()

// What has come of an answer is kept when the application quits.
registerQuitStep(() => streamController.abortAll(QUIT))
