import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { Bus, type BusObject } from '@platform/linux/bus'

const FCITX: BusObject = {
  destination: 'org.fcitx.Fcitx5',
  path: '/controller',
  interface: 'org.fcitx.Fcitx.Controller1',
}
const PATIENCE_MS = 300
const PLAIN_KEYBOARD = /^(?:xkb:|keyboard-|$)/

/** What makes words of another script out of letters, as for Chinese. It would take typed letters for its own. */
export class InputMethod {
  private readonly session = new Bus('session')

  async isActive(): Promise<boolean> {
    const names = await Promise.all([this.askIbus(), this.askFcitx()])
    return names.some((name) => !PLAIN_KEYBOARD.test(name))
  }

  /** Not by its bus: that has an abstract address, which older versions of Node.js cannot reach. */
  private async askIbus(): Promise<string> {
    const asked = promisify(execFile)('ibus', ['engine'], { timeout: PATIENCE_MS })
    return await asked.then(
      ({ stdout }) => stdout.trim(),
      () => '',
    )
  }

  private async askFcitx(): Promise<string> {
    // Asking for it would start it.
    if (!(await this.session.ownerOf(FCITX.destination))) return ''
    return await this.session.call<string>(FCITX, 'CurrentInputMethod').catch(() => '')
  }
}
