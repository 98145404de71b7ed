import { EventEmitter } from 'node:events'
import { ask, EVENT_MASK, XServer } from '@platform/linux/x11-server'
import type { XEvent } from 'x11'

const VIEWABLE = 2

export interface Size {
  width: number
  height: number
}

/** What is filmed: a window, or the whole screen. It tells when its size changes or it shows again, and when it closes. */
export class Surface extends EventEmitter<{ changed: []; closed: []; lost: [] }> {
  /** Takes "screen:N" or "window:N". Throws when the window is not there. */
  static async open(sourceId: string): Promise<Surface> {
    const [kind, number] = sourceId.split(':')
    const x = await XServer.connect()
    const id = kind === 'window' ? Number(number) : x.root
    const surface = new Surface(x, id, kind !== 'window')
    if (!(await surface.readSize())) {
      x.close()
      throw new Error(`There is no ${sourceId}`)
    }
    // Else what covers the window would be in its film.
    if (!surface.isScreen) await x.drawAside([id])
    return surface
  }

  private constructor(
    private readonly x: XServer,
    readonly id: number,
    readonly isScreen: boolean,
  ) {
    super()
    x.client.ChangeWindowAttributes(id, { eventMask: EVENT_MASK.structure })
    x.client.on('end', () => this.emit('lost'))
    x.on('event', ({ name, wid }: XEvent) => {
      if (wid !== id) return
      if (name === 'DestroyNotify') this.emit('closed')
      if (name === 'ConfigureNotify' || name === 'MapNotify') this.emit('changed')
    })
  }

  /** Nothing when the window has gone. */
  readSize(): Promise<Size | undefined> {
    return ask<Size>((reply) => this.x.client.GetGeometry(this.id, reply)).catch(() => undefined)
  }

  async isShown(): Promise<boolean> {
    const attributes = await ask<{ mapState: number }>((reply) =>
      this.x.client.GetWindowAttributes(this.id, reply),
    ).catch(() => undefined)
    return attributes?.mapState === VIEWABLE
  }

  /** The program that made the window; 0 when the window does not tell. */
  async readPid(): Promise<number> {
    const [pid = 0] = await this.x.readNumbers(this.id, '_NET_WM_PID')
    return pid
  }

  /** Its number out here, also in a sandbox; 0 when the X server cannot tell. */
  readOwner(): Promise<number> {
    return this.x.readOwner(this.id).catch(() => 0)
  }

  close(): void {
    this.removeAllListeners()
    this.x.close()
  }
}
