import type { Client, Composite, Reply, Resources, Shape, XDisplay, XEvent } from 'x11'
import { Emitter } from '../common/emitter'

const ATOMS = [
  'ATOM',
  'CARDINAL',
  'CLIPBOARD',
  'CLIPBOARD_MANAGER',
  'DELETE',
  'INCR',
  'INSERT_PROPERTY',
  'INSERT_SELECTION',
  'MULTIPLE',
  'PRIMARY',
  'SAVE_TARGETS',
  'STRING',
  'TARGETS',
  'TIMESTAMP',
  'UTF8_STRING',
  'WM_CLASS',
  'WM_HINTS',
  'WM_NAME',
  'WM_NORMAL_HINTS',
  'WM_PROTOCOLS',
  'WM_SIZE_HINTS',
  'WM_STATE',
  'WM_TAKE_FOCUS',
  '_GTK_WORKAREAS_D0',
  '_MOTIF_WM_HINTS',
  '_NET_ACTIVE_WINDOW',
  '_NET_CLIENT_LIST',
  '_NET_CLIENT_LIST_STACKING',
  '_NET_CURRENT_DESKTOP',
  '_NET_WM_DESKTOP',
  '_NET_WM_ICON',
  '_NET_WM_NAME',
  '_NET_WM_PID',
  '_NET_WM_PING',
  '_NET_WM_STATE',
  '_NET_WM_STATE_ABOVE',
  '_NET_WM_STATE_SKIP_TASKBAR',
  '_NET_WM_USER_TIME',
  '_NET_WM_WINDOW_OPACITY',
  '_QM_LENT_KEYS',
  '_QM_SELECTION',
] as const
export type Atom = (typeof ATOMS)[number]

export const EVENT_MASK = { structure: 0x20000, substructure: 0x80000, redirect: 0x100000, property: 0x400000 }
export const CLIENT_MESSAGE = 33
const LONGEST_PROPERTY = 4096

export function ask<Value>(request: (reply: Reply<Value>) => unknown): Promise<Value> {
  return new Promise((resolve, reject) => {
    request((error, value) => {
      if (error) reject(error)
      else resolve(value)
      return true
    })
  })
}

/** A connection to the X server, in the few words that window managers understand. */
export class XServer extends Emitter<{ event: [XEvent] }> {
  static async connect(): Promise<XServer> {
    const { default: x11 } = await import('x11')
    // Other programs' windows vanish between a look and the next request all the time; such errors mean nothing.
    const { client, screen } = await ask<XDisplay>((reply) => x11.createClient(reply).on('error', () => {}))
    const [shape, ...numbers] = await Promise.all([
      ask<Shape>((reply) => client.require('shape', reply)),
      ...ATOMS.map((name) => ask<number>((reply) => client.InternAtom(false, name, reply))),
    ])
    const atoms = Object.fromEntries(ATOMS.map((name, index) => [name, numbers[index]])) as Record<Atom, number>
    const screenNumber = Number(/:\d+\.(\d+)$/.exec(process.env.DISPLAY ?? '')?.[1] ?? 0)
    return new XServer(client, screen[screenNumber]?.root ?? 0, shape, atoms)
  }

  private constructor(
    readonly client: Client,
    readonly root: number,
    readonly shape: Shape,
    readonly atoms: Record<Atom, number>,
  ) {
    super()
    client.on('event', (event) => this.emit('event', event))
  }

  /** Whether both windows, or whatever else has a number, come from one program. */
  isSameProgram(one: number, other: number): boolean {
    const owner = (id: number) => (id & ~this.client.display.resource_mask) >>> 0
    return one !== 0 && owner(one) === owner(other)
  }

  /** Empty when the property, or its window, is not there. */
  async read(window: number, name: Atom, longest = LONGEST_PROPERTY): Promise<Buffer> {
    const property = await ask<{ data: Buffer }>((reply) =>
      this.client.GetProperty(0, window, this.atoms[name], 0, 0, longest, reply),
    ).catch(() => undefined)
    return property?.data ?? Buffer.alloc(0)
  }

  async readNumbers(window: number, name: Atom, longest?: number): Promise<number[]> {
    const data = await this.read(window, name, longest)
    return Array.from({ length: data.length >> 2 }, (_, index) => data.readUInt32LE(index * 4))
  }

  write(window: number, name: Atom, type: Atom, data: Buffer | number[]): void {
    this.client.ChangeProperty(0, window, this.atoms[name], this.atoms[type], Array.isArray(data) ? 32 : 8, data)
  }

  /** Asks the window manager to do something with a window. */
  request(window: number, name: Atom, ...values: number[]): void {
    this.tellWindowManager(CLIENT_MESSAGE, 32, [window, this.atoms[name], ...values])
  }

  tellWindowManager(type: number, detail: number, words: number[]): void {
    const event = Buffer.alloc(32)
    event.set([type, detail])
    for (const [index, word] of words.entries()) event.writeUInt32LE(word, 4 + index * 4)
    this.client.SendEvent(this.root, 0, EVENT_MASK.substructure | EVENT_MASK.redirect, event)
  }

  /**
   * Has each window drawn whole for as long as this connection is open, also where others cover it.
   * Answers false on the rare server that cannot.
   */
  async drawAside(windows: number[]): Promise<boolean> {
    const composite = await ask<Composite>((reply) => this.client.require('composite', reply)).catch(() => undefined)
    for (const window of windows) composite?.RedirectWindow(window, composite.Redirect.Automatic)
    return composite !== undefined
  }

  /** The process that a window comes from. The number that one in a sandbox tells is another's out here. */
  async readOwner(window: number): Promise<number> {
    const resources = await ask<Resources>((reply) => this.client.require('res', reply))
    const asked = [{ client: window, mask: resources.ClientIdMask.LocalClientPID }]
    const [owner] = await ask<{ value: number[] }[]>((reply) => resources.QueryClientIds(asked, reply))
    return owner?.value[0] ?? 0
  }

  close(): void {
    this.client.terminate()
  }
}
