import { readFile, rename, writeFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Bus, variant } from '@platform/linux/bus'
import { ANSWER, Portal, type PortalSession } from '@platform/linux/portal'
import { findQuestionParent } from '@platform/linux/question-parent'
import { ShortcutActionId } from '@shared/dictation/keys'

const KEYBOARD = 1
const UNTIL_REVOKED = 2
/** The first version that remembers what was allowed. */
const REMEMBERING = 2
/** Programs take no notice of a new keyboard's first keys. */
const SETTLE_MS = 100
/** The desktop shows a sign for as long as somebody may type. Texts often come in pieces. */
const IDLE_MS = 1500
/** What was said last is still to be pasted when dictation is switched off. */
const FAREWELL_MS = 10_000
/** Between a key and its effect. */
const EFFECT_MS = 10
export const CODE = { shift: 42, insert: 110 }

/** A keyboard for programs of a Wayland desktop, which its user allows once. */
export class LentKeyboard {
  private readonly portal: Portal
  private session?: PortalSession
  private opening?: Promise<PortalSession | undefined>
  private isRemembered = false
  private isSettled = false
  private isWanted = true
  private timer?: NodeJS.Timeout
  /** Infinite while a key is on its way. */
  private pressedAt = Number.NEGATIVE_INFINITY
  private shiftedAt = Number.NEGATIVE_INFINITY

  /** What the desktop remembers the permission by is kept in `file`. */
  constructor(
    bus: Bus,
    private readonly file: string | undefined,
  ) {
    this.portal = new Portal(bus, 'RemoteDesktop')
  }

  /** Asks, unless that was allowed before. */
  async isAllowed(): Promise<boolean> {
    this.isWanted = true
    const session = await this.open()
    this.rest()
    return session !== undefined
  }

  /** Nobody dictates any more. */
  release(): void {
    this.isWanted = false
    this.rest(FAREWELL_MS)
  }

  /** Presses nothing while keys are held: any other key ends the repetitions that tell how long. */
  async use(
    isHeld: () => boolean,
    work: (press: (code: number, isDown: boolean) => Promise<void>) => Promise<void>,
  ): Promise<void> {
    clearTimeout(this.timer)
    const session = await this.open()
    if (!session) throw new Error('The desktop does not let Quillmere type')
    try {
      if (isHeld()) throw new Error('The dictation key is held')
      if (!this.isSettled) await this.settle(session)
      await work((code, isDown) => this.press(session, code, isDown))
    } finally {
      this.rest()
    }
  }

  /** With the Shift that is pressed here, the keys that begin and end a dictation become those that call it off. */
  meantBy(shortcut: string, at: number): string {
    const isShifted = at > this.shiftedAt - EFFECT_MS && this.wasUsedSince(at)
    const isCancel = shortcut === ShortcutActionId.DICTATION_CANCEL
    return isCancel && isShifted ? ShortcutActionId.DICTATION_TOGGLE : shortcut
  }

  wasUsedSince(time: number): boolean {
    return time < this.pressedAt + EFFECT_MS
  }

  async close(): Promise<void> {
    clearTimeout(this.timer)
    const { session } = this
    this.session = undefined
    await session?.close()
  }

  private async press(session: PortalSession, code: number, isDown: boolean): Promise<void> {
    this.pressedAt = Number.POSITIVE_INFINITY
    if (code === CODE.shift && isDown) this.shiftedAt = Date.now()
    try {
      await this.portal.call('NotifyKeyboardKeycode', 'oa{sv}iu', session.path, [], code, Number(isDown))
    } finally {
      this.pressedAt = Date.now()
    }
  }

  /** Whoever was not remembered would be asked again, in the middle of a sentence. */
  private rest(ms = IDLE_MS): void {
    clearTimeout(this.timer)
    if (this.isRemembered || !this.isWanted) this.timer = setTimeout(() => void this.close(), ms)
  }

  private async open(): Promise<PortalSession | undefined> {
    if (this.session) return this.session
    this.opening ??= this.start().finally(() => {
      this.opening = undefined
    })
    return await this.opening
  }

  private async start(): Promise<PortalSession | undefined> {
    const [version, token] = await Promise.all([this.portal.readVersion(), this.readToken()])
    const session = await this.portal.openSession()
    await this.portal.ask('SelectDevices', 'o', [session.path], {
      types: variant('u', KEYBOARD),
      ...(version >= REMEMBERING && { persist_mode: variant('u', UNTIL_REVOKED) }),
      ...(version >= REMEMBERING && token && { restore_token: variant('s', token) }),
    })
    type Started = { devices: number; restore_token: string }
    const [code, { devices = 0, restore_token: next }] = await this.portal.ask<Started>('Start', 'os', [
      session.path,
      await findQuestionParent(),
    ])
    // Whoever only presses "Share" has allowed no keyboard.
    if (code !== ANSWER.granted || (devices & KEYBOARD) === 0) {
      await session.close()
      return undefined
    }
    this.isRemembered = await this.keepToken(next)
    this.session = session
    await session.onClosed(() => {
      if (this.session === session) this.session = undefined
    })
    this.isSettled = false
    return session
  }

  private async settle(session: PortalSession): Promise<void> {
    await this.press(session, CODE.shift, true)
    await this.press(session, CODE.shift, false)
    await sleep(SETTLE_MS)
    this.isSettled = true
  }

  private async readToken(): Promise<string | undefined> {
    return this.file && (await readFile(this.file, 'utf8').catch(() => undefined))
  }

  /** Answers whether the desktop will know us again. */
  private async keepToken(token: string | undefined): Promise<boolean> {
    if (!this.file || !token) return false
    try {
      await writeFile(`${this.file}.new`, token, { mode: 0o600 })
      await rename(`${this.file}.new`, this.file)
      return true
    } catch {
      return false
    }
  }
}
