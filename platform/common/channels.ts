/*
 * Routes what a host's pages send to the code that answers or listens, and sends replies to one
 * particular load of a page. A request goes through invoke to the single handler of its channel,
 * while a message goes through deliver to all its listeners. Both get the sender first, and
 * PageLoad is such a sender: it carries messages until its page ends, then drops them.
 */
import type { EventChannel } from '@shared/types/events'
import type { Ipc, MessageListener, PageEnd, RequestHandler, Sender } from '../types/ipc'
import type { DesktopWindow } from '../types/window'
import { Emitter } from './emitter'

/** The host hands on what it was sent, and knows no event by name. */
type AnyListener = (sender: Sender, ...args: unknown[]) => void

/** Who answers and who listens on each channel. A host hands in what its pages send. */
export class Channels implements Ipc {
  private readonly handlers = new Map<string, RequestHandler>()
  private readonly listeners = new Map<string, Set<AnyListener>>()

  handle(channel: string, handler: RequestHandler): void {
    // A second handler would silently replace the first, so it is refused; removeHandler has to
    // come first.
    if (this.handlers.has(channel)) throw new Error(`The channel "${channel}" has a handler already`)
    this.handlers.set(channel, handler)
  }

  removeHandler(channel: string): void {
    this.handlers.delete(channel)
  }

  on<Name extends EventChannel>(channel: Name, listener: MessageListener<Name>): () => void {
    // Listeners form a set, so adding the same one twice has it called once, and a single off
    // removes it.
    this.listeners.set(channel, (this.listeners.get(channel) ?? new Set()).add(listener as AnyListener))
    return () => this.off(channel, listener)
  }

  off<Name extends EventChannel>(channel: Name, listener: MessageListener<Name>): void {
    this.listeners.get(channel)?.delete(listener as AnyListener)
  }

  async invoke(sender: Sender, channel: string, ...args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel)
    // As the method is async, the caller gets a rejected promise here, not a throw.
    if (!handler) throw new Error(`Nobody answers the channel "${channel}"`)
    return handler(sender, ...args)
  }

  deliver(sender: Sender, channel: string, ...args: unknown[]): void {
    // Runs over a copy, so a listener may add or remove others; such changes count from the next
    // delivery.
    for (const listener of [...(this.listeners.get(channel) ?? [])]) listener(sender, ...args)
  }
}

/** One load of a window's page, as handlers see it. */
export class PageLoad implements Sender {
  readonly id: number
  private readonly events = new Emitter<{ gone: [PageEnd] }>()
  private ending?: PageEnd

  constructor(
    readonly window: DesktopWindow,
    private readonly carry: (channel: string, args: unknown[]) => void,
  ) {
    this.id = window.id
  }

  send(channel: string, ...args: unknown[]): void {
    if (!this.ending) this.carry(channel, args)
  }

  isGone(): boolean {
    return this.ending !== undefined
  }

  onGone(listener: (why: PageEnd) => void): () => void {
    // A page that has ended already will not emit again, so a late listener is called at once with
    // the recorded reason.
    if (this.ending) listener(this.ending)
    else this.events.once('gone', listener)
    return () => void this.events.off('gone', listener)
  }

  end(why: PageEnd): void {
    // The first reason stays. It is set before the event, so a listener that sends to the page is
    // already ignored.
    this.ending ??= why
    this.events.emit('gone', why)
  }
}
