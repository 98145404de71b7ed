import { loadUndici } from '@main/network/proxy-utils'
import type { AiEndpoint, AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { patientDispatcher } from './network'
import { findSocket } from './route'

/** A connection to LM Studio, whose client speaks over a socket. It never carries a key. */
export class SocketExchange {
  private readonly received: string[] = []
  private isClosed = false
  private wake = () => {}
  private send?: (text: string) => void

  constructor(private readonly signal: AbortSignal) {}

  /** Completes when the server has taken the connection. */
  async open(target: AiTarget, endpoint: AiEndpoint): Promise<void> {
    const url = findSocket(target, endpoint)
    const { WebSocket } = (await loadUndici()) as unknown as typeof import('undici')
    const dispatcher = await patientDispatcher()
    this.signal.throwIfAborted()
    const socket = new WebSocket(url, { dispatcher })
    this.send = (text) => socket.send(text)
    this.signal.addEventListener('abort', () => socket.close(), { once: true })
    socket.addEventListener('message', ({ data }) => {
      this.received.push(String(data))
      this.wake()
    })
    await new Promise<void>((resolve, reject) => {
      socket.addEventListener('open', () => resolve())
      socket.addEventListener('close', () => {
        this.isClosed = true
        this.wake()
        reject(new Error(I18nKey.aiChat.failure.unreachable))
      })
    })
  }

  write(text: string): void {
    this.send?.(text)
  }

  /** All messages that have come, or the next one. Undefined once the connection is closed. */
  async read(): Promise<string[] | undefined> {
    while (this.received.length === 0) {
      if (this.isClosed) return undefined
      await new Promise<void>((resolve) => {
        this.wake = resolve
      })
    }
    return this.received.splice(0)
  }
}
