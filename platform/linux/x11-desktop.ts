import { setTimeout as sleep } from 'node:timers/promises'
import type { XEvent } from 'x11'
import type { HostLog } from '../common/app-events'
import { descendsFrom } from './process-tree'
import { ask, EVENT_MASK, XServer } from './x11-server'
import { listSourceWindows, type Picture, readIcon, type SourceWindow, takePictures } from './x11-sources'
import { X11Window } from './x11-window'

const SEARCH_MS = 30_000
const NOTICE_MS = 5000
const NOTICE_STEP_MS = 50

const toDataAddress = (picture?: Picture) => picture && `data:image/png;base64,${picture.png.toString('base64')}`

/** What the browser's own protocol cannot do with windows, done on the X server from outside. */
export class X11Desktop {
  /** `mark` is part of the class of the browser's windows; `className` is what taskbars should see in its place. */
  static async connect(mark: string, className: string, log: HostLog): Promise<X11Desktop | undefined> {
    try {
      return new X11Desktop(await XServer.connect(), mark, className)
    } catch (error) {
      log.logAbsence('x11', 'The X server is out of reach: windows keep their frames and cannot be hidden', error)
      return undefined
    }
  }

  private constructor(
    private readonly x: XServer,
    private readonly mark: string,
    private readonly className: string,
  ) {}

  /** Finds the window that the browser is making, if possible before it shows, and keeps it out of sight. */
  claimNextWindow(): Promise<X11Window | undefined> {
    const { x } = this
    return new Promise((resolve) => {
      let isOver = false
      const finish = (window?: X11Window) => {
        isOver = true
        clearTimeout(timer)
        x.off('event', onEvent)
        x.client.ChangeWindowAttributes(x.root, { eventMask: 0 })
        resolve(window)
      }
      const examine = async (id: number) => {
        const windowClass = await x.read(id, 'WM_CLASS')
        if (!isOver && windowClass.includes(this.mark)) finish(new X11Window(x, id, this.className))
      }
      const watch = (id: number) => {
        x.client.ChangeWindowAttributes(id, { eventMask: EVENT_MASK.property | EVENT_MASK.structure })
        return examine(id)
      }
      const onEvent = ({ name, wid, atom, overrideRedirect }: XEvent) => {
        if (name === 'CreateNotify' && !overrideRedirect) void watch(wid)
        if (name === 'PropertyNotify' && atom === x.atoms.WM_CLASS) void examine(wid)
      }
      const timer = setTimeout(finish, SEARCH_MS)
      x.on('event', onEvent)
      x.client.ChangeWindowAttributes(x.root, { eventMask: EVENT_MASK.substructure })
      void this.existingWindows().then((ids) => Promise.all(isOver ? [] : ids.map(watch)))
    })
  }

  /** Without those of `ownProcess` and of the processes that it started. */
  async listWindows(ownProcess: number): Promise<SourceWindow[]> {
    const windows = await listSourceWindows(this.x)
    // Nobody could choose a window without a name. The browser's notice of a capture is one while it goes.
    return windows.filter(({ title, pid }) => title && (!pid || !descendsFrom(pid, ownProcess)))
  }

  /** Data addresses of pictures: of the whole screen, and of each window that shows. */
  async takeThumbnails(windows: readonly SourceWindow[], largestSide: number) {
    const pictures = await takePictures([this.x.root, ...windows.map(({ id }) => id)], largestSide)
    const icons = await Promise.all(windows.map(({ id }) => readIcon(this.x, id).catch(() => undefined)))
    const thumbnailOf = (id: number) => toDataAddress(pictures.get(id))
    return {
      screen: thumbnailOf(this.x.root),
      windows: windows.map(({ id }, index) => ({ thumbnail: thumbnailOf(id), icon: toDataAddress(icons[index]) })),
    }
  }

  /**
   * Takes the browser's own notice off the screen, which names the page that captures and would stand in its film. It
   * shows a moment after the capture has begun.
   */
  async hideCaptureNotice(pageHost: string): Promise<void> {
    for (let wait = 0; wait < NOTICE_MS; wait += NOTICE_STEP_MS) {
      const windows = await listSourceWindows(this.x)
      const notice = windows.find(({ title, program }) => !program && title.includes(pageHost))
      if (notice) return void this.x.client.UnmapWindow(notice.id)
      await sleep(NOTICE_STEP_MS)
    }
  }

  /** Gives any window another title for a while, in the older of its two properties: the one that the browser reads. */
  async lendTitle(id: number, title: string, ms: number): Promise<void> {
    const { x } = this
    const own = await x.read(id, 'WM_NAME')
    if (String(own) === title) return
    x.write(id, 'WM_NAME', 'UTF8_STRING', Buffer.from(title))
    setTimeout(async () => {
      if (String(await x.read(id, 'WM_NAME')) === title) x.write(id, 'WM_NAME', 'UTF8_STRING', own)
    }, ms)
  }

  /** A window manager takes windows off the root, into frames of its own. */
  private async existingWindows(): Promise<number[]> {
    const { x } = this
    const { children } = await ask<{ children: number[] }>((reply) => x.client.QueryTree(x.root, reply))
    return [...children, ...(await x.readNumbers(x.root, '_NET_CLIENT_LIST'))]
  }
}
