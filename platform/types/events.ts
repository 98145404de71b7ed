/** Something that reports events. `Events` maps each event's name to its arguments. */
export interface EventSource<Events extends Record<keyof Events, unknown[]>> {
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => unknown): this
  once<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => unknown): this
  off<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => unknown): this
}

/** An event that a listener may veto, before it returns. */
export interface VetoableEvent {
  preventDefault(): void
}
