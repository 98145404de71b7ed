/** Each listener states the arguments that its event carries. */
type Listener = (...args: never[]) => unknown

/** Lets parts of one window talk without knowing each other. Nothing on the bus leaves the window. */
export class GlobalEvent {
  static readonly instance = new GlobalEvent()

  /** Lists are replaced, never changed, so that a running emit keeps the listeners it began with. */
  private readonly listeners = new Map<string, readonly Listener[]>()

  /** Answers the function that removes the listener. */
  addListener(event: string, listener: Listener): () => void {
    this.listeners.set(event, [...this.listenersOf(event), listener])
    return () => this.removeListener(event, listener)
  }

  addListeners(listeners: Record<string, Listener>): () => void {
    const removers = Object.entries(listeners).map(([event, listener]) => this.addListener(event, listener))
    return () => {
      for (const remove of removers) remove()
    }
  }

  removeListener(event: string, listener: Listener): void {
    this.listeners.set(
      event,
      this.listenersOf(event).filter((other) => other !== listener),
    )
  }

  /** Waits for each listener before calling the next. A listener that fails ends the emit with its error. */
  async emit(event: string, ...args: unknown[]): Promise<void> {
    for (const listener of this.listenersOf(event)) await listener(...(args as never[]))
  }

  private listenersOf(event: string): readonly Listener[] {
    return this.listeners.get(event) ?? []
  }
}

export enum TaskRunningAction {
  /** Carries the id of the run. */
  STOP_TASK = 'STOP_TASK',
  SHOW_TASK_MODAL = 'SHOW_TASK_MODAL',
}

export enum DownloadEvent {
  /** Carries the download task. */
  NEW_DOWNLOAD = 'NEW_DOWNLOAD',
}

export enum TranscriptionEvent {
  ScrollToTop = 'ScrollToTop',
  ScrollToBottom = 'ScrollToBottom',
  /** Carries the index of a segment. */
  ScrollToIndex = 'ScrollToIndex',
  ResumeAutoFollow = 'ResumeAutoFollow',
  PlayingLocate = 'PlayingLocate',
  PlayingToggle = 'PlayingToggle',
  PlayingVolume = 'PlayingVolume',
}
