import type { Dictation } from './dictation'

/** What the main window still has to give back, of one dictation. */
export interface UntypedText {
  dictation: Dictation
  /** As it was spoken. */
  text: string
  /** By an AI service. */
  isRewriting?: boolean
  stopWatchingPage?(): void
  /** Resolves when all that was dictated into the same window before is there. */
  turn: Promise<void>
  endTurn(): void
}

/** Texts that were recognised and not typed yet, by their dictation's number. Others may have begun and ended meanwhile. */
export class UntypedTexts {
  private readonly texts = new Map<number, UntypedText>()
  /** By window: until the last text is there that was dictated into it. */
  private readonly lastTurns = new Map<string | undefined, Promise<void>>()

  add(dictation: Dictation, text: string): UntypedText {
    const { windowId } = dictation
    const turn = this.lastTurns.get(windowId) ?? Promise.resolve()
    let endTurn = () => {}
    const ended = new Promise<void>((resolve) => {
      endTurn = resolve
    })
    this.lastTurns.set(
      windowId,
      turn.then(() => ended),
    )
    const untyped: UntypedText = { dictation, text, turn, endTurn }
    this.texts.set(dictation.id, untyped)
    return untyped
  }

  get = (id: number) => this.texts.get(id)
  getAll = () => [...this.texts]

  /** Whoever takes it has to end its turn. */
  take(id: number): UntypedText | undefined {
    const untyped = this.texts.get(id)
    this.texts.delete(id)
    untyped?.stopWatchingPage?.()
    return untyped
  }

  isRewriting = () => [...this.texts.values()].some(({ isRewriting }) => isRewriting)
}
