import type { WebSocket } from 'ws'
import { type HostLog, messageOf } from '../../common/app-events'
import { PageLoad } from '../../common/channels'
import type { PageEnd, Sender } from '../../types/ipc'
import type { DesktopWindow } from '../../types/window'
import { PAGE_LEFT } from '../controls'
import { decode, encode, type HostMessage, type PageMessage } from '../wire'

const MOST_WAITING_EVENTS = 10_000
/** Until then, a page whose connection broke may ask again for an answer that it never got. */
const KEPT_ANSWER_MS = 20_000

type Frame = ReturnType<typeof encode>

/** Who gets what a page sends. */
export interface Receiver {
  invoke(sender: Sender, channel: string, ...args: unknown[]): unknown
  deliver(sender: Sender, channel: string, ...args: unknown[]): void
}

/** One load of a page. Its socket may break and come back, as it does when the machine sleeps. */
class Line {
  readonly sender: PageLoad
  private socket?: WebSocket
  private readonly unsent: Frame[] = []
  private readonly answers = new Map<number, Frame>()
  private lastId = 0

  constructor(
    readonly loadId: string,
    window: DesktopWindow,
  ) {
    this.sender = new PageLoad(window, (channel, args) => this.write(['event', channel, args]))
  }

  use(socket: WebSocket): void {
    this.socket = socket
    for (const frame of this.unsent.splice(0)) socket.send(frame)
  }

  write(message: HostMessage): void {
    this.writeFrame(encode(message))
  }

  /** False for a request that is known already. Its answer, if there is one, is sent once more. */
  begin(id: number): boolean {
    const answer = this.answers.get(id)
    if (answer) this.writeFrame(answer)
    const isNew = id > this.lastId
    if (isNew) this.lastId = id
    return isNew
  }

  answer(message: HostMessage & [string, number, unknown]): void {
    const [, id] = message
    const frame = encode(message)
    this.answers.set(id, frame)
    setTimeout(() => this.answers.delete(id), KEPT_ANSWER_MS).unref()
    this.writeFrame(frame)
  }

  writeFrame(frame: Frame): void {
    if (this.socket && this.socket.readyState === this.socket.OPEN) this.socket.send(frame)
    else if (!this.sender.isGone()) this.unsent.push(frame)
  }
}

/** Carries requests, answers and events between a window's page and the main process. */
export class PageConnection {
  private line?: Line
  /** The line that was in use when the last load began. */
  private leaving?: Line
  /** Events for a page that has not spoken yet, and so may not be listening. */
  private waiting?: Frame[] = []

  constructor(
    private readonly window: DesktopWindow,
    private readonly receiver: Receiver,
    private readonly control: (name: string, args: unknown[]) => unknown,
    private readonly log: HostLog,
  ) {}

  take(socket: WebSocket, loadId: string): void {
    if (this.line?.loadId !== loadId) this.end('reloaded')
    this.line ??= new Line(loadId, this.window)
    const { line } = this
    line.use(socket)
    socket.on('message', (data: Buffer, isBinary) => {
      try {
        this.receive(line, decode(isBinary ? data : data.toString()) as PageMessage)
      } catch (error) {
        this.log.log('error', 'message', 'A message from a page failed', error)
      }
    })
    socket.on('error', (error) => this.log.log('warn', 'socket', 'The socket of a page failed', error))
    socket.on('close', (code) => code === PAGE_LEFT && line === this.line && this.end('reloaded'))
  }

  send(channel: string, args: unknown[]): void {
    if (this.window.isDestroyed()) return
    const frame = encode(['event', channel, args] satisfies HostMessage)
    if (!this.waiting) this.line?.writeFrame(frame)
    else if (this.waiting.length < MOST_WAITING_EVENTS) this.waiting.push(frame)
  }

  /** The load may yet be refused, so the page keeps its line. */
  noteLoadBegun(): void {
    this.leaving = this.line
  }

  /** The browser's news can overtake that of both sockets. What is sent from now on is meant for the new page. */
  notePageReplaced(): void {
    if (this.line === this.leaving) this.end('reloaded')
  }

  end(why: PageEnd): void {
    const { line } = this
    this.line = undefined
    this.waiting ??= []
    line?.sender.end(why)
  }

  private receive(line: Line, [kind, id, channel, args]: PageMessage): void {
    // The host's own script stores before the page can listen.
    const hasSpoken = kind !== 'message' && channel !== 'store'
    if (this.waiting && line === this.line && hasSpoken) {
      for (const frame of this.waiting) line.writeFrame(frame)
      this.waiting = undefined
    }
    if (kind === 'message') this.receiver.deliver(line.sender, channel, ...args)
    else if (!line.begin(id)) return
    else if (kind === 'request') void answer(line, id, () => this.receiver.invoke(line.sender, channel, ...args))
    else void answer(line, id, () => this.control(channel, args))
  }
}

async function answer(line: Line, id: number, work: () => unknown): Promise<void> {
  try {
    line.answer(['answer', id, await work()])
  } catch (error) {
    line.answer(['failure', id, messageOf(error)])
  }
}
