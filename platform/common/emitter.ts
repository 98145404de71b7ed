/*
 * Keeps listeners by event name and calls them in the order they were added. Changes to the
 * subscriptions build a new array, never altering the old one, so an emit under way keeps the list
 * it started with. Veto is a separate flag that a listener can set on an event for the emitting
 * code to read.
 */
import type { EventSource, VetoableEvent } from '../types/events'

type Listener<Args extends unknown[]> = (...args: Args) => unknown
type Subscription<Args extends unknown[]> = { listener: Listener<Args>; once: boolean }

export class Emitter<Events extends Record<keyof Events, unknown[]>> implements EventSource<Events> {
  private readonly subscriptions: { [Name in keyof Events]?: Subscription<Events[Name]>[] } = {}

  on<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): this {
    return this.subscribe(name, { listener, once: false })
  }

  once<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): this {
    return this.subscribe(name, { listener, once: true })
  }

  off<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): this {
    // Drops every entry of this listener, whether added by on or once.
    this.subscriptions[name] = this.subscriptions[name]?.filter((entry) => entry.listener !== listener)
    return this
  }

  /** Answers what the listeners returned. One that throws counts as a rejection, and the others still run. */
  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): unknown[] {
    const current = this.subscriptions[name] ?? []
    // One-time entries go before any listener runs, so a listener that emits the same event again
    // does not call them twice.
    this.subscriptions[name] = current.filter((entry) => !entry.once)
    // The async wrapper turns a throw into a rejection, yet each listener still starts before emit
    // returns.
    return current.map(async ({ listener }) => listener(...args))
  }

  protected subscribe<Name extends keyof Events>(name: Name, subscription: Subscription<Events[Name]>): this {
    this.subscriptions[name] = [...(this.subscriptions[name] ?? []), subscription]
    return this
  }
}

export class Veto implements VetoableEvent {
  isCast = false

  preventDefault(): void {
    this.isCast = true
  }
}
