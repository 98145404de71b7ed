import { ask, EVENT_MASK, type XServer } from '@platform/linux/x11-server'
import type { XEvent } from 'x11'

export type SelectionName = 'CLIPBOARD' | 'PRIMARY' | 'CLIPBOARD_MANAGER'

interface Piece {
  type: number
  format: number
  data: Buffer
}

/** What a selection holds, by the kind of content. */
export type Content = Map<number, Piece>

interface Capture {
  content?: Content
  /** Whether its owner said nothing for too long. */
  isIncomplete?: boolean
}

const STEP_MS = 1000
/** For all kinds of content together: some programs draw a picture anew for each. */
const CAPTURE_MS = 2000
const WHOLE_PROPERTY = 0x1fffffff
/** Larger content goes in pieces, or the server refuses it. */
const PIECE_BYTES = 2 ** 17
const SELECTION_NOTIFY = 31
/** No kinds of content. Asking for some of them would change the other program's text. */
const REQUESTS = [
  'TARGETS',
  'MULTIPLE',
  'TIMESTAMP',
  'SAVE_TARGETS',
  'DELETE',
  'INSERT_SELECTION',
  'INSERT_PROPERTY',
] as const
const INPUT_ONLY_SIDE = 1
const REFUSED = 'refused'

/** Reads the clipboard and the selected text of other programs, and stands in for both. */
export class Selections {
  private readonly window: number
  private readonly owned = new Map<number, Content>()
  /** Called whenever a program takes the content of the clipboard or the selection from here. */
  onRead?: () => void

  constructor(private readonly x: XServer) {
    this.window = x.client.AllocID()
    x.client.CreateWindow(this.window, x.root, 0, 0, INPUT_ONLY_SIDE, INPUT_ONLY_SIDE)
    x.client.ChangeWindowAttributes(this.window, { eventMask: EVENT_MASK.property })
    x.on('event', (event) => {
      if (event.name === 'SelectionRequest' && event.owner === this.window) void this.answer(event).catch(() => {})
      if (event.name === 'SelectionClear' && event.owner === this.window) this.owned.delete(event.selection ?? 0)
    })
  }

  async ownerOf(name: SelectionName): Promise<number> {
    return await ask<number>((reply) => this.x.client.GetSelectionOwner(this.x.atoms[name], reply))
  }

  async readText(name: SelectionName): Promise<string> {
    const text = await this.read(name, this.x.atoms.UTF8_STRING)
    return text && text !== REFUSED ? String(text.data) : ''
  }

  /** Everything that its owner offers, or as many kinds as there is time for. */
  async capture(name: SelectionName): Promise<Capture> {
    const owner = await this.ownerOf(name)
    if (owner === this.window) return { content: this.owned.get(this.x.atoms[name]) }
    const offered = owner ? await this.read(name, this.x.atoms.TARGETS) : REFUSED
    if (!offered || offered === REFUSED) return { isIncomplete: !offered }
    const content: Content = new Map()
    let isIncomplete = false
    const requests = REQUESTS.map((request) => this.x.atoms[request])
    const deadline = Date.now() + CAPTURE_MS
    for (let at = 0; at + 4 <= offered.data.length && Date.now() < deadline; at += 4) {
      const target = offered.data.readUInt32LE(at)
      const piece = requests.includes(target) ? REFUSED : await this.read(name, target)
      isIncomplete ||= !piece
      if (piece && piece !== REFUSED) content.set(target, piece)
    }
    return { content, isIncomplete }
  }

  /** Without content, nobody holds the selection any more. */
  hold(name: SelectionName, content: Content | undefined): void {
    const selection = this.x.atoms[name]
    if (content) this.owned.set(selection, content)
    else this.owned.delete(selection)
    this.x.client.SetSelectionOwner(content ? this.window : 0, selection)
  }

  /** Changes what others get from here, unless somebody else has taken the selection meanwhile. */
  replace(name: SelectionName, content: Content | undefined): void {
    if (this.owned.has(this.x.atoms[name])) this.hold(name, content)
  }

  /** What was copied goes with the program that holds it, unless the desktop has somebody to keep it. */
  async handOver(): Promise<void> {
    const { client, atoms } = this.x
    if (!this.owned.has(atoms.CLIPBOARD) || !(await this.ownerOf('CLIPBOARD_MANAGER'))) return
    const notice = this.next((event) => event.name === 'SelectionNotify' && event.target === atoms.SAVE_TARGETS)
    client.ConvertSelection(this.window, atoms.CLIPBOARD_MANAGER, atoms.SAVE_TARGETS, atoms._QM_SELECTION)
    await notice
  }

  textContent(text: string): Content {
    const type = this.x.atoms.UTF8_STRING
    return new Map([[type, { type, format: 8, data: Buffer.from(text) }]])
  }

  private next(matches: (event: XEvent) => boolean): Promise<XEvent | undefined> {
    return new Promise((resolve) => {
      const finish = (event?: XEvent) => {
        clearTimeout(timer)
        this.x.off('event', onEvent)
        resolve(event)
      }
      const onEvent = (event: XEvent) => {
        if (matches(event)) finish(event)
      }
      const timer = setTimeout(finish, STEP_MS)
      this.x.on('event', onEvent)
    })
  }

  /** Nothing when the owner does not answer in time. */
  private async read(name: SelectionName, target: number): Promise<Piece | typeof REFUSED | undefined> {
    const { client, atoms } = this.x
    const selection = atoms[name]
    const property = atoms._QM_SELECTION
    const notice = this.next((event) => event.name === 'SelectionNotify' && event.target === target)
    client.ConvertSelection(this.window, selection, target, property)
    const answer = await notice
    if (!answer?.property) return answer && REFUSED
    const first = await this.readProperty()
    const pieces: Piece[] = []
    // Deleting the property asks the owner for the next piece. An empty one is the last.
    for (let piece = first; first.type === atoms.INCR; pieces.push(piece)) {
      const arrival = this.nextPiece()
      client.DeleteProperty(this.window, property)
      if (!(await arrival)) return undefined
      piece = await this.readProperty()
      if (piece.data.length === 0) break
    }
    client.DeleteProperty(this.window, property)
    const [{ type, format } = first] = pieces
    return first.type === atoms.INCR ? { type, format, data: Buffer.concat(pieces.map(({ data }) => data)) } : first
  }

  private nextPiece() {
    const { atoms } = this.x
    return this.next(
      ({ name, wid, atom, state }) =>
        name === 'PropertyNotify' && wid === this.window && atom === atoms._QM_SELECTION && state === 0,
    )
  }

  private async readProperty(window = this.window, property = this.x.atoms._QM_SELECTION): Promise<Piece> {
    return await ask<Piece>((reply) => this.x.client.GetProperty(0, window, property, 0, 0, WHOLE_PROPERTY, reply))
  }

  private async answer({ requestor = 0, selection = 0, target = 0, time = 0, property }: XEvent): Promise<void> {
    const place = property || target
    const content = this.owned.get(selection)
    const isAnswered = content !== undefined && (await this.provide(content, requestor, target, place))
    const notice = Buffer.alloc(32)
    notice[0] = SELECTION_NOTIFY
    const words = [time, requestor, selection, target, isAnswered ? place : 0]
    for (const [index, word] of words.entries()) notice.writeUInt32LE(word, 4 + index * 4)
    this.x.client.SendEvent(requestor, 0, 0, notice)
  }

  /** Answers false when there is no content of this kind. */
  private async provide(content: Content, requestor: number, target: number, property: number): Promise<boolean> {
    const { client, atoms } = this.x
    if (target === atoms.MULTIPLE) {
      const { type, format, data } = await this.readProperty(requestor, property)
      for (let at = 0; at + 8 <= data.length; at += 8) {
        const isThere = await this.provide(content, requestor, data.readUInt32LE(at), data.readUInt32LE(at + 4))
        if (!isThere) data.writeUInt32LE(0, at + 4)
      }
      client.ChangeProperty(0, requestor, property, type, format, data)
      return true
    }
    if (target === atoms.TARGETS) {
      const kinds = [atoms.TARGETS, atoms.MULTIPLE, ...content.keys()]
      client.ChangeProperty(0, requestor, property, atoms.ATOM, 32, kinds)
      return true
    }
    const piece = content.get(target)
    if (!piece) return false
    if (piece.data.length > PIECE_BYTES) void this.sendInPieces(requestor, property, piece)
    else client.ChangeProperty(0, requestor, property, piece.type, piece.format, piece.data)
    this.onRead?.()
    return true
  }

  private async sendInPieces(requestor: number, property: number, { type, format, data }: Piece): Promise<void> {
    const { client, atoms } = this.x
    const taken = () =>
      this.next(
        ({ name, wid, atom, state }) =>
          name === 'PropertyNotify' && wid === requestor && atom === property && state === 1,
      )
    client.ChangeWindowAttributes(requestor, { eventMask: EVENT_MASK.property })
    let wasTaken = taken()
    client.ChangeProperty(0, requestor, property, atoms.INCR, 32, [data.length])
    for (let at = 0; await wasTaken; at += PIECE_BYTES) {
      const piece = data.subarray(at, at + PIECE_BYTES)
      wasTaken = taken()
      client.ChangeProperty(0, requestor, property, type, format, piece)
      this.onRead?.()
      if (piece.length === 0) break
    }
    client.ChangeWindowAttributes(requestor, { eventMask: 0 })
  }
}
