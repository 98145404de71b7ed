import type { Sender } from '@platform'
import type { AiEndpoint, AiResponseHead, AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { HttpExchange } from './http-exchange'
import { SocketExchange } from './socket-exchange'

/** With all that a service wraps around each word. The longest answers of today's models take half as much. */
const MOST_BYTES = 2 ** 26

const sizeOf = (piece: Uint8Array | string[]) =>
  piece instanceof Uint8Array ? piece.length : piece.reduce((sum, { length }) => sum + length, 0)

interface Running {
  bytes: number
  exchange: HttpExchange | SocketExchange
  controller: AbortController
  stopWatchingPage(): void
}

/**
 * The way of a page to the AI services. Pages have no network and hold no key: they name a service, one of its two
 * endpoints and a body, and everything else comes from here. A request ends with the page that made it.
 */
export class AiRelayAction {
  private readonly running = new Map<string, Running>()

  async open(
    id: string,
    target: AiTarget,
    endpoint: AiEndpoint,
    body: string | undefined,
    sender: Sender,
  ): Promise<AiResponseHead> {
    const exchange = this.begin(id, sender, (signal) => new HttpExchange(signal))
    return exchange.open(target, endpoint, body).catch((error) => this.giveUp(id, sender, error))
  }

  async openSocket(id: string, target: AiTarget, endpoint: AiEndpoint, sender: Sender): Promise<void> {
    const exchange = this.begin(id, sender, (signal) => new SocketExchange(signal))
    await exchange.open(target, endpoint).catch((error) => this.giveUp(id, sender, error))
  }

  async write(id: string, text: string, sender: Sender): Promise<void> {
    const exchange = this.running.get(keyOf(id, sender))?.exchange
    if (exchange instanceof SocketExchange) exchange.write(text)
  }

  /** The next bytes, or the next messages of a socket. Null at the end. */
  async read(id: string, sender: Sender): Promise<Uint8Array | string[] | null> {
    const running = this.running.get(keyOf(id, sender))
    if (!running) return null
    const piece = await running.exchange.read().catch((error) => this.giveUp(id, sender, error))
    if (piece === undefined) {
      this.end(id, sender)
      return null
    }
    running.bytes += sizeOf(piece)
    if (running.bytes > MOST_BYTES) this.giveUp(id, sender, new Error(I18nKey.aiChat.failure.endless))
    return piece
  }

  async abort(id: string, sender: Sender): Promise<void> {
    this.end(id, sender)
  }

  private begin<Exchange extends Running['exchange']>(
    id: string,
    sender: Sender,
    create: (signal: AbortSignal) => Exchange,
  ): Exchange {
    this.end(id, sender)
    const controller = new AbortController()
    const exchange = create(controller.signal)
    const running: Running = { exchange, controller, bytes: 0, stopWatchingPage: () => {} }
    this.running.set(keyOf(id, sender), running)
    running.stopWatchingPage = sender.onGone(() => this.end(id, sender))
    return exchange
  }

  private giveUp(id: string, sender: Sender, error: unknown): never {
    this.end(id, sender)
    throw error
  }

  /** Closes the connection, also before the head of the response has come. */
  private end(id: string, sender: Sender): void {
    const running = this.running.get(keyOf(id, sender))
    if (!running) return
    this.running.delete(keyOf(id, sender))
    running.stopWatchingPage()
    running.controller.abort()
  }
}

/** A page cannot reach what another one began. */
const keyOf = (id: string, sender: Sender) => `${sender.id}:${id}`

export const aiRelayAction = new AiRelayAction()
