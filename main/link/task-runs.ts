import { stayAwakeFor } from '@main/core/awake'
import type { LinkCancelIntent } from '@shared/link/task'

/** A step of a task that is under way. */
export interface TaskRun {
  signal: AbortSignal
  /** Set when the user stopped it. One that quitting ends has none. */
  intent?: LinkCancelIntent
}

/**
 * The runs of one kind of step: a task has at most one. A stop is answered once the run has gone, so the end of an old
 * run never meets a new one.
 */
export class TaskRuns<Run extends TaskRun = TaskRun> {
  private readonly running = new Map<string, { run: Run; stopper: AbortController; ended: Promise<unknown> }>()

  get size(): number {
    return this.running.size
  }

  get(taskId: string): Run | undefined {
    return this.running.get(taskId)?.run
  }

  has(taskId: string): boolean {
    return this.running.has(taskId)
  }

  /** Only for a task without a run. The work begins at once. */
  start<Result>(
    taskId: string,
    work: (run: Run) => Promise<Result>,
    details?: Omit<Run, keyof TaskRun>,
  ): Promise<Result> {
    if (this.running.has(taskId)) throw new Error('This step of the task is running already')
    const stopper = new AbortController()
    const run = { signal: stopper.signal, ...details } as Run
    const entry = { run, stopper, ended: Promise.resolve() as Promise<unknown> }
    this.running.set(taskId, entry)
    stayAwakeFor(this, true)
    const result = work(run).finally(() => {
      this.running.delete(taskId)
      stayAwakeFor(this, this.size > 0)
    })
    entry.ended = result.catch(() => {})
    return result
  }

  /** Until it has gone, however it ends. */
  async waitFor(taskId: string): Promise<void> {
    await this.running.get(taskId)?.ended
  }

  /** Answers false when there was nothing to stop. */
  async stop(taskId: string, intent?: LinkCancelIntent): Promise<boolean> {
    const entry = this.running.get(taskId)
    if (!entry) return false
    // Ending the whole task counts for more than ending its step.
    if (intent && entry.run.intent !== 'task') entry.run.intent = intent
    entry.stopper.abort(entry.run.intent)
    await entry.ended
    return true
  }

  async stopAll(): Promise<void> {
    await Promise.all([...this.running.keys()].map((taskId) => this.stop(taskId)))
  }
}
