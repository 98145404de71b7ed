import type { WindowModel } from '../../common/window-model'
import type { Tab } from '../browser/tab'

/** A window as its page and the page's helpers know it. */
export interface HostWindow extends WindowModel {
  readonly tab: Promise<Tab>
  /** For work in the background, which nobody waits for. */
  report(message: string, error: unknown): void
  /** Something outside may have moved, resized or minimised the window. */
  readBackSoon(): void
}
