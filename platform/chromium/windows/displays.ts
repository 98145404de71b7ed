import type { CaptureSource, Display, Displays } from '../../types/services'
import type { Runtime } from '../runtime'

export class ChromiumDisplays implements Displays {
  private primary: Display = {
    bounds: { x: 0, y: 0, width: 1440, height: 900 },
    workArea: { x: 0, y: 0, width: 1440, height: 900 },
    scaleFactor: 1,
  }

  constructor(private readonly runtime: () => Runtime) {}

  getPrimaryDisplay(): Display {
    return structuredClone(this.primary)
  }

  /** The primary display is the one at the origin; a window on another has nothing to tell about it. */
  learn(display: Display): void {
    const { workArea, bounds } = display
    const fits = (start: number, size: number, whole: number) => start >= 0 && start + size <= whole
    if (fits(workArea.x, workArea.width, bounds.width) && fits(workArea.y, workArea.height, bounds.height)) {
      this.primary = display
    }
  }

  async getCaptureSources(): Promise<CaptureSource[]> {
    const runtime = this.runtime()
    if (runtime.options.isHeadless) return []
    const windows = (await (await runtime.desktop)?.listWindows()) ?? []
    return [
      { id: 'screen:0:0', name: 'Entire screen' },
      ...windows.map(({ id, title }) => ({ id: `window:${id}:0`, name: title })),
    ]
  }
}
