import type { Protocol } from 'devtools-protocol'
import type { CaptureSource, CaptureSourceOptions, Display, Displays } from '../../types/services'
import type { Tab } from '../browser/tab'
import type { Runtime } from '../runtime'

/** A browser tells only its pages what a screen looks like, and only while it is captured. */
const DRAWN_SCREEN = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 100"><rect width="160" height="100" fill="#3b4a6b"/>' +
    '<rect x="16" y="14" width="84" height="56" rx="4" fill="#f4f5f8"/><rect x="16" y="14" width="84" height="10" rx="4" ' +
    'fill="#aab4cc"/><rect x="62" y="36" width="82" height="48" rx="4" fill="#dfe3ec"/></svg>',
)}`
const SCREEN = { id: 'screen:0:0', name: 'Entire screen', displayId: '0' }

const toDisplay = (info: Protocol.Emulation.ScreenInfo): Display => ({
  id: info.id,
  bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
  workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
  scaleFactor: info.devicePixelRatio,
})

export class ChromiumDisplays implements Displays {
  private primary: Display = {
    id: SCREEN.displayId,
    bounds: { x: 0, y: 0, width: 1440, height: 900 },
    workArea: { x: 0, y: 0, width: 1440, height: 900 },
    scaleFactor: 1,
  }
  private others: Display[] = []

  constructor(private readonly runtime: () => Runtime) {}

  getPrimaryDisplay(): Display {
    return structuredClone(this.primary)
  }

  getAllDisplays(): Display[] {
    return structuredClone([this.primary, ...this.others])
  }

  /** Browsers that do not tell of all displays know at least the one with the window. */
  async look({ session, surroundings, native }: Tab): Promise<void> {
    const seen = await session.send('Emulation.getScreenInfos').catch(() => undefined)
    const primary = seen?.screenInfos.find(({ isPrimary }) => isPrimary)
    if (!seen || !primary) return this.learn((await surroundings).display)
    const correct = async (info: Protocol.Emulation.ScreenInfo) =>
      (await native?.correctSize(toDisplay(info))) ?? toDisplay(info)
    this.primary = { ...(await correct(primary)), id: SCREEN.displayId }
    this.others = await Promise.all(seen.screenInfos.filter((info) => info !== primary).map(correct))
  }

  /** The primary display is the one at the origin; a window on another has nothing to tell about it. */
  private learn(display: Omit<Display, 'id'>): void {
    const { workArea, bounds } = display
    const fits = (start: number, size: number, whole: number) => start >= 0 && start + size <= whole
    if (fits(workArea.x, workArea.width, bounds.width) && fits(workArea.y, workArea.height, bounds.height)) {
      this.primary = { ...display, id: SCREEN.displayId }
    }
  }

  /** Elsewhere than on Linux nobody outside the browser can tell it which window to take. */
  async getCaptureSources({ thumbnailSide }: CaptureSourceOptions = {}): Promise<CaptureSource[]> {
    const runtime = this.runtime()
    if (runtime.options.isHeadless) return []
    const desktop = await runtime.desktop
    if (!desktop) return [{ ...SCREEN, thumbnail: DRAWN_SCREEN }]
    const windows = await runtime.listForeignWindows()
    const pictures = thumbnailSide ? await desktop.takeThumbnails(windows, thumbnailSide) : undefined
    return [
      { ...SCREEN, thumbnail: pictures?.screen },
      ...windows.map(({ id, title }, index) => ({ id: `window:${id}:0`, name: title, ...pictures?.windows[index] })),
    ]
  }
}
