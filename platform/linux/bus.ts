import { existsSync } from 'node:fs'
import type { Message, MessageBus } from 'dbus-native'

const CALL_MS = 10_000
const SIGNAL = 4

export interface BusObject {
  destination: string
  path: string
  interface: string
}

export const DAEMON: BusObject = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
}

/** A value with its D-Bus type, for the places that take any type. */
export const variant = (signature: string, value: unknown): [string, unknown] => [signature, value]

/** One of the desktop's two D-Bus buses, or the one at an address. It connects on first use; without a bus, every call rejects. */
export class Bus {
  private connecting?: Promise<MessageBus>

  constructor(private readonly kind: 'session' | 'system' | `unix:${string}`) {}

  connect(): Promise<MessageBus> {
    this.connecting ??= this.open()
    return this.connecting
  }

  async call<Result>(object: BusObject, member: string, signature?: string, ...body: unknown[]): Promise<Result> {
    const bus = await this.connect()
    return await bus.invoke<Result>({ ...object, member, signature, body }, { timeout: CALL_MS })
  }

  /** Hears a signal of the given service only. Answers the function that ends the subscription. */
  async onSignal<Body extends unknown[]>(
    source: Pick<BusObject, 'destination' | 'interface'> & { path?: string },
    member: string,
    listener: (...body: Body) => void,
  ): Promise<() => void> {
    const bus = await this.connect()
    const hear = async (message: Message) => {
      const matches = message.type === SIGNAL && message.interface === source.interface && message.member === member
      if (!matches || (source.path && message.path !== source.path)) return
      // The match rule filters broadcasts, but anybody can address a signal to us.
      if (message.destination && message.sender !== (await this.ownerOf(source.destination))) return
      listener(...((message.body ?? []) as Body))
    }
    const rule = `type='signal',sender='${source.destination}',interface='${source.interface}',member='${member}'`
    bus.connection.on('message', hear)
    await this.call(DAEMON, 'AddMatch', 's', rule)
    return () => {
      bus.connection.off('message', hear)
      this.call(DAEMON, 'RemoveMatch', 's', rule).catch(() => {})
    }
  }

  ownerOf(name: string): Promise<string | undefined> {
    return this.call<string>(DAEMON, 'GetNameOwner', 's', name).catch(() => undefined)
  }

  /** Reports each time that a service comes or goes. */
  onOwnerChanged(name: string, listener: (isThere: boolean) => void): Promise<() => void> {
    return this.onSignal<[string, string, string]>(DAEMON, 'NameOwnerChanged', (changed, _before, owner) => {
      if (changed === name) listener(owner !== '')
    })
  }

  private async open(): Promise<MessageBus> {
    const busAddress = this.address()
    if (!busAddress) throw new Error(`This desktop has no ${this.kind} bus`)
    const { default: dbus } = await import('dbus-native')
    const bus = dbus.createClient({ busAddress, plainValues: true })
    await new Promise((resolve, reject) => {
      bus.connection.on('error', reject)
      bus.invoke({ ...DAEMON, member: 'GetId' }, { timeout: CALL_MS }).then(resolve, reject)
    })
    return bus
  }

  private address(): string | undefined {
    if (process.platform !== 'linux') return undefined
    if (this.kind.startsWith('unix:')) return this.kind
    const { DBUS_SESSION_BUS_ADDRESS, DBUS_SYSTEM_BUS_ADDRESS, XDG_RUNTIME_DIR } = process.env
    const [named, usual] =
      this.kind === 'session'
        ? [DBUS_SESSION_BUS_ADDRESS, `${XDG_RUNTIME_DIR}/bus`]
        : [DBUS_SYSTEM_BUS_ADDRESS, '/run/dbus/system_bus_socket']
    return named || (existsSync(usual) ? `unix:path=${usual}` : undefined)
  }
}
