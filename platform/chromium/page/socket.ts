/*
 * Carries the page's calls, messages and events over one WebSocket that is reopened whenever it
 * closes. A call gets a number and waits in calls until an answer or an error with that number
 * settles its promise; a message expects nothing back. Frames written while the socket is not open
 * queue in unsent, and opening sends them in order, after the calls that were still waiting.
 */
import { PAGE_LEFT, type PageControls, type PageSettings, SOCKET_PATH } from '../controls'
import { decode, encode, type HostMessage, type PageMessage } from '../wire'

export type Control = <Name extends keyof PageControls>(
  name: Name,
  ...args: Parameters<PageControls[Name]>
) => Promise<Awaited<ReturnType<PageControls[Name]>>>

type Listener = (...args: unknown[]) => void
type Frame = ReturnType<typeof encode>

const RETRY_MS = 250
// Taken before the page's scripts run, so that none of them can put itself in between and learn the key.
const NativeSocket = WebSocket
const nativeSend = WebSocket.prototype.send

export class PageSocket {
  private readonly address: string
  private socket: WebSocket
  private readonly unsent: Frame[] = []
  /**
   * Each entry keeps its encoded frame until it is answered, so a repeated call goes out under the
   * same number.
   */
  private readonly calls = new Map<
    number,
    { frame: Frame; resolve(value: unknown): void; reject(error: Error): void }
  >()
  private readonly listeners = new Map<string, Set<{ listener: Listener }>>()
  private lastId = 0

  constructor({ host, key }: PageSettings) {
    // The load id is drawn once per instance, so every reconnection carries the same one.
    this.address = `ws://${host}${SOCKET_PATH}?key=${key}&load=${crypto.randomUUID()}`
    this.socket = this.open()
    addEventListener('pagehide', () => this.socket.close(PAGE_LEFT))
  }

  readonly control = ((name, ...args) => this.ask('control', name, args)) as Control

  ask(kind: 'request' | 'control', channel: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.lastId
      const frame = encode([kind, id, channel, args] satisfies PageMessage)
      this.calls.set(id, { frame, resolve, reject })
      this.write(frame)
    })
  }

  tell(channel: string, args: unknown[]): void {
    this.write(encode(['message', 0, channel, args] satisfies PageMessage))
  }

  listen(channel: string, listener: Listener): () => void {
    // The wrapper gives each subscription its own identity: a function registered twice is called
    // twice, and each returned function ends only its own.
    const subscription = { listener }
    const subscriptions = this.listeners.get(channel) ?? new Set()
    this.listeners.set(channel, subscriptions.add(subscription))
    return () => void subscriptions.delete(subscription)
  }

  private open(): WebSocket {
    const socket = new NativeSocket(this.address)
    socket.binaryType = 'arraybuffer'
    socket.onopen = () => {
      // A call made while offline is in both collections. If call 7 was sent before the break and
      // 8 queued after it, 7 goes out here and 8 once, from the queue.
      const unsent = new Set(this.unsent)
      // They, or their answers, were on their way when the last connection broke. The host does nothing twice.
      for (const { frame } of this.calls.values()) if (!unsent.has(frame)) nativeSend.call(socket, frame)
      for (const frame of this.unsent.splice(0)) nativeSend.call(socket, frame)
    }
    socket.onmessage = ({ data }) =>
      this.receive(decode(typeof data === 'string' ? data : new Uint8Array(data)) as HostMessage)
    // The browser drops its connections when the machine goes to sleep.
    socket.onclose = () =>
      setTimeout(() => {
        this.socket = this.open()
      }, RETRY_MS)
    return socket
  }

  private write(frame: Frame): void {
    if (this.socket.readyState === NativeSocket.OPEN) nativeSend.call(this.socket, frame)
    else this.unsent.push(frame)
  }

  private receive(message: HostMessage): void {
    if (message[0] === 'event') {
      // The copy keeps the round unchanged when a listener subscribes or unsubscribes during it.
      for (const { listener } of [...(this.listeners.get(message[1]) ?? [])]) {
        try {
          listener(...message[2])
        } catch (error) {
          reportError(error)
        }
      }
      return
    }
    const call = this.calls.get(message[1])
    // Removed before settling, so a second answer to the same number finds nothing and is ignored.
    this.calls.delete(message[1])
    if (message[0] === 'answer') call?.resolve(message[2])
    else call?.reject(new Error(message[2]))
  }
}
