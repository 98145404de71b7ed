import type { DownloadTask } from '@renderer/store/download/task'

export enum TaskRunningAction {
  STOP_TASK = 'STOP_TASK',
  SHOW_TASK_MODAL = 'SHOW_TASK_MODAL',
}

export enum DownloadEvent {
  NEW_DOWNLOAD = 'NEW_DOWNLOAD',
}

export enum TranscriptionEvent {
  ScrollToTop = 'ScrollToTop',
  ScrollToBottom = 'ScrollToBottom',
  ScrollToIndex = 'ScrollToIndex',
  ResumeAutoFollow = 'ResumeAutoFollow',
  PlayingLocate = 'PlayingLocate',
  PlayingToggle = 'PlayingToggle',
  PlayingVolume = 'PlayingVolume',
}

/** What each event of a window carries. */
interface WindowEvents {
  [TaskRunningAction.STOP_TASK]: [runId: number]
  [TaskRunningAction.SHOW_TASK_MODAL]: []
  [DownloadEvent.NEW_DOWNLOAD]: [task: DownloadTask]
  [TranscriptionEvent.ScrollToTop]: []
  [TranscriptionEvent.ScrollToBottom]: []
  [TranscriptionEvent.ScrollToIndex]: [segment: number]
  [TranscriptionEvent.ResumeAutoFollow]: []
  [TranscriptionEvent.PlayingLocate]: []
  [TranscriptionEvent.PlayingToggle]: []
  [TranscriptionEvent.PlayingVolume]: []
}

type Listeners<Events extends Record<keyof Events, unknown[]>> = {
  [Name in keyof Events]: (...args: Events[Name]) => unknown
}

/** Lets parts of one window talk without knowing each other. Nothing on the bus leaves the window. */
export class GlobalEvent<Events extends Record<keyof Events, unknown[]> = WindowEvents> {
  static readonly instance = new GlobalEvent()

  /** Lists are replaced, never changed, so that a running emit keeps the listeners it began with. */
  private readonly listeners: { [Name in keyof Events]?: readonly Listeners<Events>[Name][] } = {}

  /** Answers the function that removes the listener. */
  addListener<Name extends keyof Events>(event: Name, listener: Listeners<Events>[Name]): () => void {
    this.listeners[event] = [...this.listenersOf(event), listener]
    return () => this.removeListener(event, listener)
  }

  addListeners(listeners: Partial<Listeners<Events>>): () => void {
    const removers = Object.entries(listeners).map(([event, listener]) =>
      this.addListener(event as keyof Events, listener as Listeners<Events>[keyof Events]),
    )
    return () => {
      for (const remove of removers) remove()
    }
  }

  removeListener<Name extends keyof Events>(event: Name, listener: Listeners<Events>[Name]): void {
    this.listeners[event] = this.listenersOf(event).filter((other) => other !== listener)
  }

  /** Waits for each listener before calling the next. A listener that fails ends the emit with its error. */
  async emit<Name extends keyof Events>(event: Name, ...args: Events[Name]): Promise<void> {
    for (const listener of this.listenersOf(event)) await listener(...args)
  }

  private listenersOf<Name extends keyof Events>(event: Name): readonly Listeners<Events>[Name][] {
    return this.listeners[event] ?? []
  }
}
