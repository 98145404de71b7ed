import { ipcAction } from '@renderer/ipc/action'
import { answerText } from '@shared/ai/reasoning'

/** What can be typed of an answer: not how the service came to it. */
export const answerOf = (output: string) => answerText(output).trim()

const BEGUN_TAG = /<[/\w]*$/

/** Has an answer typed while it is still being written. */
export class StreamingAnswer {
  /** What has been handed over to be typed. */
  text = ''
  private output = ''
  private handingOver: Promise<unknown> = Promise.resolve()

  constructor(private readonly sessionId: string) {}

  add(piece: string): void {
    this.output += piece
    this.type(answerOf(this.output.replace(BEGUN_TAG, '')))
  }

  async end() {
    this.type(answerOf(this.output))
    await this.handingOver
    return ipcAction.dictationSystem.endStreamingInput(this.sessionId)
  }

  /** What has been typed stays. */
  async abort(): Promise<void> {
    await this.handingOver.catch(() => {})
    await ipcAction.dictationSystem.abortStreamingInput(this.sessionId).catch(() => {})
  }

  private type(answer: string): void {
    if (answer.length <= this.text.length || !answer.startsWith(this.text)) return
    const piece = answer.slice(this.text.length)
    this.text = answer
    this.handingOver = this.handingOver.then(() => ipcAction.dictationSystem.pushStreamingText(this.sessionId, piece))
    // Whoever ends the session hears of it.
    this.handingOver.catch(() => {})
  }
}
