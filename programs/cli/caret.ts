/*
 * Finds where text is being typed by asking the accessibility bus. The active X window yields a
 * process id, the id picks one program on that bus, and a walk down its tree ends at the element
 * that has the focus. That element's role, states and character boxes then give the answer. The
 * connection is made on first use and kept for later searches. A search that fails or takes too
 * long gives an empty answer.
 */
import { Bus, type BusObject, DAEMON } from '@platform/linux/bus'
import type { XServer } from '@platform/linux/x11-server'
import { withTimeout } from '@shared/utils/with-timeout'
import { activeWindow } from './windows'

export interface Point {
  x: number
  y: number
}

/** Undefined where the program does not tell. */
interface Focus {
  isInput?: boolean
  caret?: Point
}

type Node = [name: string, path: string]

/** A frozen program never answers. */
const SEARCH_MS = 300
/**
 * Bit positions in the first word of the state set, which is all that statesOf reads: a state
 * numbered 32 or higher would not fit in here.
 */
const STATE = { active: 1, editable: 7, focused: 12, showing: 25 }
const ACCESSIBLE = 'org.a11y.atspi.Accessible'
const TEXT = 'org.a11y.atspi.Text'
/** They have the focus while what they show keeps its secrets. */
const CONTAINER_ROLES = ['application', 'frame', 'window', 'dialog', 'panel', 'filler', 'document web', 'unknown']
const SCREEN_COORDINATES = 0

/** Where the text cursor is, as programs tell it to screen readers. */
export class Caret {
  private readonly session = new Bus('session')
  /**
   * Kept as a promise, so that searches that overlap share one attempt to connect.
   */
  private bus?: Promise<Bus | undefined>

  constructor(private readonly x: XServer) {}

  async find(): Promise<Focus> {
    // Caught before the wait, so that a search failing after its time is up leaves no unhandled
    // rejection.
    const search = this.search().catch((): Focus => ({}))
    return (await withTimeout(search, SEARCH_MS)).result ?? {}
  }

  private async search(): Promise<Focus> {
    const bus = await this.connect()
    const [pid] = await this.x.readNumbers(await activeWindow(this.x), '_NET_WM_PID')
    if (!bus || !pid) return {}
    const root: Node = ['org.a11y.atspi.Registry', '/org/a11y/atspi/accessible/root']
    const programs = await this.childrenOf(bus, root)
    // An owner that cannot be asked counts as process 0, which keeps both lists aligned. It
    // matches nothing, as a pid of 0 has returned above.
    const owners = await Promise.all(
      programs.map(([name]) => bus.call<number>(DAEMON, 'GetConnectionUnixProcessID', 's', name).catch(() => 0)),
    )
    const program = programs[owners.indexOf(pid)]
    const focused = program && (await this.findFocused(bus, program))
    return focused ? await this.look(bus, focused) : {}
  }

  /** Only while some program has started it: asking for it would start it. */
  private async connect(): Promise<Bus | undefined> {
    this.bus ??= (async () => {
      const service = { destination: 'org.a11y.Bus', path: '/org/a11y/bus', interface: 'org.a11y.Bus' }
      if (!(await this.session.ownerOf(service.destination))) return undefined
      return new Bus((await this.session.call<string>(service, 'GetAddress')) as `unix:${string}`)
    })()
    const bus = await this.bus.catch(() => undefined)
    // A failed attempt is forgotten, so that the next search tries again.
    if (!bus) this.bus = undefined
    return bus
  }

  private object([destination, path]: Node, name = ACCESSIBLE): BusObject {
    return { destination, path, interface: name }
  }

  private childrenOf(bus: Bus, node: Node): Promise<Node[]> {
    return bus.call<Node[]>(this.object(node), 'GetChildren')
  }

  private async statesOf(bus: Bus, node: Node): Promise<(state: keyof typeof STATE) => boolean> {
    // With a low word of 0x1080, bits 7 and 12 are set: editable and focused are true, showing is
    // false.
    const [low = 0] = await bus.call<number[]>(this.object(node), 'GetState')
    return (state) => ((low >>> STATE[state]) & 1) === 1
  }

  /** The deepest one: a window can have the focus together with its field. */
  private async findFocused(bus: Bus, node: Node): Promise<Node | undefined> {
    const children = await this.childrenOf(bus, node)
    const found = await Promise.all(
      children.map(async (child) => {
        const is = await this.statesOf(bus, child)
        // Skips everything below it too, which keeps the walk short.
        if (!is('showing')) return undefined
        return (await this.findFocused(bus, child)) ?? (is('focused') ? child : undefined)
      }),
    )
    return found.find(Boolean)
  }

  private async look(bus: Bus, node: Node): Promise<Focus> {
    const [is, role] = await Promise.all([this.statesOf(bus, node), bus.call<string>(this.object(node), 'GetRoleName')])
    // Leaves isInput undefined, which callers can tell from a plain no.
    if (CONTAINER_ROLES.includes(role)) return {}
    if (!is('editable') && role !== 'terminal') return { isInput: false }
    return { isInput: true, caret: await this.locate(bus, node).catch(() => undefined) }
  }

  private async locate(bus: Bus, node: Node): Promise<Point | undefined> {
    const properties = this.object(node, 'org.freedesktop.DBus.Properties')
    const offset = Number(await bus.call<unknown>(properties, 'Get', 'ss', TEXT, 'CaretOffset'))
    const boxOf = (at: number) =>
      bus.call<number[]>(this.object(node, TEXT), 'GetCharacterExtents', 'iu', at, SCREEN_COORDINATES)
    const [x = 0, y = 0, , height = 0] = await boxOf(offset)
    if (height > 0) return { x, y }
    // At the end of the text some programs know no place: it is right of the last character.
    const [left = 0, top = 0, width = 0, lastHeight = 0] = offset > 0 ? await boxOf(offset - 1) : []
    // If character 4 starts at 100 and is 8 wide, the caret at offset 5 is at 108.
    return lastHeight > 0 ? { x: left + width, y: top } : undefined
  }
}
