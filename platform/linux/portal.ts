import { randomUUID } from 'node:crypto'
import { type Bus, type BusObject, variant } from './bus'

const DESKTOP = { destination: 'org.freedesktop.portal.Desktop', path: '/org/freedesktop/portal/desktop' }

/** How a question ended. Some portals report Escape as a failure. */
export const ANSWER = { granted: 0, refused: 1, failed: 2 }

export type PortalOptions = Record<string, [signature: string, value: unknown]>
type Answer<Results> = [code: number, results: Partial<Results>]

/** One of the things that the desktop does for a program once its user agrees, such as choosing a file. */
export class Portal {
  private readonly object: BusObject

  constructor(
    private readonly bus: Bus,
    name: string,
  ) {
    this.object = { ...DESKTOP, interface: `org.freedesktop.portal.${name}` }
  }

  /** 0 when this desktop doesn't have it. */
  async readVersion(): Promise<number> {
    const properties = { ...this.object, interface: 'org.freedesktop.DBus.Properties' }
    const version = this.bus.call<number>(properties, 'Get', 'ss', this.object.interface, 'version')
    return Number(await version.catch(() => 0))
  }

  call<Result>(method: string, signature: string, ...body: unknown[]): Promise<Result> {
    return this.bus.call<Result>(this.object, method, signature, ...body)
  }

  onSignal<Body extends unknown[]>(name: string, listener: (...body: Body) => void): Promise<() => void> {
    return this.bus.onSignal<Body>(this.object, name, listener)
  }

  /** Resolves once the user has answered, however long that takes. Rejects when there is nobody to ask. */
  async ask<Results>(
    method: string,
    signature: string,
    body: unknown[],
    options: PortalOptions = {},
  ): Promise<Answer<Results>> {
    const { bus } = this
    const token = newToken()
    // The answer comes as a signal on a path that is known beforehand, so that it cannot be missed.
    const caller = (await bus.connect()).name?.slice(1).replaceAll('.', '_')
    const request = {
      destination: DESKTOP.destination,
      path: `${DESKTOP.path}/request/${caller}/${token}`,
      interface: 'org.freedesktop.portal.Request',
    }
    const subscriptions: Promise<() => void>[] = []
    try {
      return await new Promise<Answer<Results>>((resolve, reject) => {
        subscriptions.push(
          bus.onSignal<Answer<Results>>(request, 'Response', (...answer) => resolve(answer)),
          onPortalGone(bus, () => reject(new Error('The portal has ended'))),
        )
        const given = Object.entries({ handle_token: variant('s', token), ...options })
        Promise.all(subscriptions)
          .then(() => this.call(method, `${signature}a{sv}`, ...body, given))
          .catch(reject)
      })
    } finally {
      for (const subscription of subscriptions) subscription.then((end) => end()).catch(() => {})
    }
  }

  async openSession(): Promise<PortalSession> {
    const [code, { session_handle: path }] = await this.ask<{ session_handle: string }>('CreateSession', '', [], {
      session_handle_token: variant('s', newToken()),
    })
    if (code !== ANSWER.granted || !path) throw new Error(`The portal opened no session (${code})`)
    return new PortalSession(this.bus, path)
  }
}

/** What was allowed holds as long as this does. */
export class PortalSession {
  private readonly object: BusObject
  private subscriptions: (() => void)[] = []

  constructor(
    private readonly bus: Bus,
    readonly path: string,
  ) {
    this.object = { destination: DESKTOP.destination, path, interface: 'org.freedesktop.portal.Session' }
  }

  /** Tells of an end that somebody else made: the user in the desktop's own menu, or a portal that has gone. */
  async onClosed(listener: () => void): Promise<void> {
    const hear = () => {
      this.forget()
      listener()
    }
    this.subscriptions = await Promise.all([
      this.bus.onSignal(this.object, 'Closed', hear),
      onPortalGone(this.bus, hear),
    ])
  }

  async close(): Promise<void> {
    this.forget()
    await this.bus.call(this.object, 'Close').catch(() => {})
  }

  private forget(): void {
    for (const end of this.subscriptions.splice(0)) end()
  }
}

/**
 * The desktop remembers what was allowed by the name of a program. `id` is that of its .desktop file, which has to be there.
 * Older desktops know no program by name, and ask again.
 */
export async function introduceTo(bus: Bus, id: string): Promise<void> {
  const registry = { ...DESKTOP, interface: 'org.freedesktop.host.portal.Registry' }
  await bus.call(registry, 'Register', 'sa{sv}', id, []).catch(() => {})
}

/** Whoever comes in its place knows nobody by name, and has lent nothing. */
export const onPortalGone = (bus: Bus, listener: () => void) =>
  bus.onOwnerChanged(DESKTOP.destination, (isThere) => isThere || listener())

const newToken = () => `quillmere${randomUUID().replaceAll('-', '')}`
