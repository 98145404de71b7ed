import { useTaskStore } from '@renderer/store/tasks.store'
import type { RunHistory } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

const UPDATE_SEGMENT_INTERVAL = 500

/** A task from its start until it is stored, with what was heard so far. */
export class FileRun {
  /** The engine's output path without its extension. Set once the engine has been asked to start. */
  outputFile?: string
  /** Set with it. */
  startedAt?: number
  /** Set by the first end that arrives, which wins. Answers whether it was the user's stop. */
  ending?: Promise<boolean>
  stopping?: Promise<boolean>
  /** Settles as `ending` does, but can be waited for before the end has come. */
  readonly ended: Promise<boolean>
  /** Whether the user wants it to end, or to quit. */
  isHalted = false
  private wake?: () => void
  private settle!: (ending: Promise<boolean>) => void
  private readonly heard: Segment[] = []
  private flushTimer?: ReturnType<typeof setTimeout>

  constructor(readonly task: RunHistory) {
    this.ended = new Promise((resolve) => {
      this.settle = resolve
    })
  }

  /** Several processors deliver out of order. Segments with the same start keep the order of their arrival. */
  get segments(): Segment[] {
    return this.heard.toSorted((a, b) => a.start - b.start)
  }

  /** However fast the engine is, the screens are told twice a second at most. */
  hear(segments: Segment[]): void {
    for (const segment of segments) this.heard.push(segment)
    this.flushTimer ??= setTimeout(() => {
      this.flushTimer = undefined
      useTaskStore.getState().actions.updateSegments(this.task.id, this.segments)
    }, UPDATE_SEGMENT_INTERVAL)
  }

  halt(): void {
    this.isHalted = true
    this.wake?.()
  }

  /** A halt cuts the wait short. */
  wait(ms: number): Promise<void> {
    return new Promise((resolve) => {
      this.wake = resolve
      setTimeout(resolve, ms)
    })
  }

  /** Does nothing but wait when another end came first. */
  endWith(work: () => Promise<boolean>): Promise<boolean> {
    clearTimeout(this.flushTimer)
    this.ending ??= work()
    this.settle(this.ending)
    return this.ending
  }
}
