import type { EventArguments, EventChannel, SendEvent } from '@shared/types/events'
import type { DesktopWindow } from './window'

export type PageEnd = 'reloaded' | 'crashed' | 'closed'

/** The page that made a request. It is the same object for all requests of one page load. */
export interface Sender {
  /** The id of the page's window, which outlives a reload. */
  readonly id: number
  readonly window: DesktopWindow
  /** Sends an event to this page load only; nothing happens once it is gone. */
  send: SendEvent
  isGone(): boolean
  /** Calls the listener once when the page goes (at once if it has gone). Answers the function that unsubscribes. */
  onGone(listener: (why: PageEnd) => void): () => void
}

export type RequestHandler = (sender: Sender, ...args: unknown[]) => unknown
export type MessageListener<Name extends EventChannel> = (sender: Sender, ...payload: EventArguments<Name>) => void

/**
 * Only the application's own pages get here. Values cross as a structured clone would carry them, and a request has
 * no time limit. A request fails in the page with exactly the message of what its handler threw.
 */
export interface Ipc {
  /** A channel has one handler; a second one is refused. */
  handle(channel: string, handler: RequestHandler): void
  removeHandler(channel: string): void
  /** Listens to one-way messages. Answers the function that unsubscribes. */
  on<Name extends EventChannel>(channel: Name, listener: MessageListener<Name>): () => void
  off<Name extends EventChannel>(channel: Name, listener: MessageListener<Name>): void
}
