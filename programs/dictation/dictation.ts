import { tryGetErrorMessage } from '@shared/log/errors'
import { joinTexts } from '@shared/utils/join-texts'
import type { Warn } from '../common/number-flags'
import type { FinishedLine } from '../whisper/live/late-lines'
import type { LiveParts } from '../whisper/live/listen-live'
import type { Print } from '../whisper/live/live-program'
import { joinLines } from './join-lines'

/** What was said since the last pause. It is kept until somebody goes on; its sound too, if it may be decoded anew. */
export class Dictation {
  /** Settles when every command so far was obeyed. A failure of the listener ends the runner by itself. */
  settled = Promise.resolve()
  private lines: { text: string; samples?: Float32Array }[] = []
  private isTold = false
  /** The text of a careful second decode. */
  private revised: string | undefined
  private isPaused = false

  constructor(
    private readonly keepsSound: boolean,
    private readonly print: Print,
    private readonly warn: Warn,
  ) {}

  /** `heard` is how much of all the sound so far needs no more hearing, in samples. */
  addLine(text: string, { samples, heard }: Pick<FinishedLine, 'samples' | 'heard'>): void {
    this.forgetTold()
    if (text) this.lines.push({ text, samples: this.keepsSound ? samples : undefined })
    this.print(`COMMIT:${text}\nNEW_LINE\nHEARD:${heard}`)
  }

  /** Commands are obeyed one by one, each once the sound that was sent before it is text. */
  obey(command: string, parts: LiveParts): void {
    if (command === 'RESUME') {
      this.isPaused = false
      this.forgetTold()
      // Somebody else may speak next.
      parts.decoder.forgetLanguage()
    } else if (command === 'BATCH_DONE') this.afterSound(parts, () => this.revise(parts))
    else if (command === 'PAUSE 1' || command === 'PAUSE 0') {
      this.isPaused = true
      this.afterSound(parts, () => this.end(command === 'PAUSE 1'))
    } else if (command !== 'STOP') this.warn(`unknown command ${command}`)
  }

  private afterSound({ input, listener }: LiveParts, act: () => void | Promise<void>): void {
    this.settled = this.settled
      .then(() => input.drained(() => !this.isPaused))
      .then(() => Promise.race([listener.finish(), listener.failure]))
      .then(act)
      .catch(() => {})
  }

  private async revise({ decoder }: LiveParts): Promise<void> {
    if (decoder.isMixed) return
    try {
      const texts: string[] = []
      for (const piece of joinLines(this.lines.flatMap(({ samples }) => samples ?? []))) {
        texts.push(await decoder.decodeAnew(piece))
      }
      this.revised = texts.reduce(joinTexts, '')
    } catch (error) {
      this.warn(`the second decode failed: ${tryGetErrorMessage(error)}`)
    }
  }

  private end(isAsked: boolean): void {
    const text = this.isTold ? '' : this.lines.map((line) => line.text).reduce(joinTexts, '')
    if (isAsked) this.print(`COMMIT_DONE:${this.revised || text}`)
    this.revised = undefined
    this.isTold = true
  }

  private forgetTold(): void {
    if (this.isTold) this.lines = []
    this.isTold = false
  }
}
