import { ask, type XServer } from '@platform/linux/x11-server'
import type { XInput, Xkb, XTest } from 'x11'

/** Echoes come within milliseconds. One that never came must not swallow a key of the user's. */
const ECHO_MS = 1000
export const FIRST_CODE = 8
const CODES = 248
const ASYNCHRONOUS = 1
const ALREADY_GRABBED = 1
export const LOCK = { caps: 2, num: 16 }

/** Keys by their place on the keyboard. Their symbols depend on the layout. */
export const PLACE = { shift: 50, insert: 118 }

/** The keys as the server knows them, and a hand to press them with. */
export class Keyboard {
  static async open(x: XServer): Promise<Keyboard> {
    const [test, input, xkb] = await Promise.all([
      ask<XTest>((reply) => x.client.require('xtest', reply)),
      ask<XInput>((reply) => x.client.require('xinput', reply)),
      ask<Xkb>((reply) => x.client.require('xkb', reply)),
    ])
    return new Keyboard(x, test, input, xkb)
  }

  /** What was pressed here and has not been heard yet: it comes back among the user's own keys. */
  private readonly echoes = new Map<string, number[]>()
  private readonly held = new Set<number>()
  /** It never shows, so that nothing can be grabbed for it: the attempt only tells whether somebody else has. */
  private readonly hidden: number

  private constructor(
    private readonly x: XServer,
    private readonly test: XTest,
    private readonly input: XInput,
    private readonly xkb: Xkb,
  ) {
    this.hidden = x.client.AllocID()
    x.client.CreateWindow(this.hidden, x.root, 0, 0, 1, 1)
  }

  press(code: number, isDown: boolean): void {
    const echo = `${code} ${isDown}`
    this.echoes.set(echo, [...(this.echoes.get(echo) ?? []), Date.now()])
    if (isDown) this.held.add(code)
    else this.held.delete(code)
    this.test.FakeInput(isDown ? this.test.KeyPress : this.test.KeyRelease, code, 0, 0, 0, 0)
  }

  releaseAll(): void {
    for (const code of this.held) this.press(code, false)
  }

  /** The keys that are down, whoever pressed them. */
  async readPressed(): Promise<number[]> {
    const down = await ask<Buffer>((reply) => this.x.client.QueryKeymap(reply))
    const isDown = (code: number) => ((down[code >> 3] ?? 0) & (1 << (code & 7))) !== 0
    return Array.from({ length: CODES }, (_, index) => FIRST_CODE + index).filter(isDown)
  }

  /**
   * Whether keys go elsewhere than to the window in front: to a locked screen, an open menu, or whoever has bound the key
   * that is down. Some menus take only the pointer. Remote desktops take only the keyboard, and are the window in front.
   */
  async isTaken(): Promise<boolean> {
    const { client } = this.x
    const [keyboard, pointer, pressed] = await Promise.all([
      ask<number>((reply) => client.GrabKeyboard(this.hidden, 0, 0, ASYNCHRONOUS, ASYNCHRONOUS, reply)),
      ask<number>((reply) => client.GrabPointer(this.hidden, 0, 0, ASYNCHRONOUS, ASYNCHRONOUS, 0, 0, 0, reply)),
      this.readPressed(),
    ])
    return pointer === ALREADY_GRABBED || (keyboard === ALREADY_GRABBED && pressed.length > 0)
  }

  /** What a killed program has left pressed. The user's own keys stay down: they belong to another device. */
  async releaseForgotten(): Promise<void> {
    for (const code of await this.readPressed()) this.test.FakeInput(this.test.KeyRelease, code, 0, 0, 0, 0)
  }

  /** The user's own keys and clicks, whichever program they go to. `at` is in milliseconds of the server's clock. */
  listen(onKey: (code: number, isDown: boolean, at: number) => void, onClick: () => void): void {
    this.x.on('event', ({ name, detail = 0, time = 0 }) => {
      if (name === 'XIRawButtonPress') onClick()
      const isDown = name === 'XIRawKeyPress'
      if (!isDown && name !== 'XIRawKeyRelease') return
      if (!this.isEcho(`${detail} ${isDown}`)) onKey(detail, isDown, time)
    })
    const mask = ['RawKeyPress', 'RawKeyRelease', 'RawButtonPress']
    this.input.XISelectEvents(this.x.root, { deviceId: 1, mask })
  }

  private isEcho(echo: string): boolean {
    const [first, ...rest] = (this.echoes.get(echo) ?? []).filter((at) => Date.now() - at < ECHO_MS)
    this.echoes.set(echo, rest)
    return first !== undefined
  }

  /** The symbols of every key, from `FIRST_CODE` on. */
  readMap(): Promise<number[][]> {
    return ask((reply) => this.x.client.GetKeyboardMapping(FIRST_CODE, CODES, reply))
  }

  getState() {
    return ask<{ baseMods: number; lockedMods: number; group: number }>((reply) =>
      this.xkb.GetState(this.xkb.UseCoreKbd, reply),
    )
  }

  setLocks(mask: number, locks: number): void {
    this.xkb.LatchLockState(this.xkb.UseCoreKbd, mask, locks, false, 0, 0, 0, false, 0)
  }

  setGroup(group: number): void {
    this.xkb.LatchLockState(this.xkb.UseCoreKbd, 0, 0, true, group, 0, 0, false, 0)
  }
}
