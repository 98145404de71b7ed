import { setTimeout as sleep } from 'node:timers/promises'
import type { Bus } from '@platform/linux/bus'
import type { XServer } from '@platform/linux/x11-server'
import {
  CliCommand,
  CursorMode,
  KeyboardMode,
  MouseMode,
  NO_TIME_TO_PASTE,
  ShortcutMode,
  UtilsMode,
  WindowMode,
} from '@shared/dictation/helper-protocol'
import { ShortcutActionId } from '@shared/dictation/keys'
import { joinTexts } from '@shared/utils/join-texts'
import { readShortcutFile } from '../binding'
import { type CommandTable, deadlineFor, LAST_WORDS_MS, type Options, required, runFrom } from '../commands'
import { Selections } from '../selections'
import type { KeyLender } from './key-lender'
import type { LentKeyboard } from './lent-keyboard'
import { pasteByDesktop } from './pasting'

/** Modifiers are let go a little later than their key. */
const HANDS_MS = 300
const POLL_MS = 50
const LOCK = {
  destination: 'org.gnome.ScreenSaver',
  path: '/org/gnome/ScreenSaver',
  interface: 'org.gnome.ScreenSaver',
}
/** Whoever dictates again so soon goes on in the same text, as far as anybody can tell here. */
const FOLLOWS_MS = 60_000

/** What a program may do on a Wayland desktop. It is told neither which window has the focus nor where the text cursor is. */
export class WaylandCommands {
  private readonly selections: Selections
  private questions: Promise<unknown> = Promise.resolve()
  private typing: Promise<unknown> = Promise.resolve()
  private last?: { text: string; at: number }
  private isClosed = false

  constructor(
    x: XServer,
    private readonly bus: Bus,
    private readonly keys: KeyLender,
    private readonly keyboard: LentKeyboard,
  ) {
    this.selections = new Selections(x)
  }

  private readonly table: CommandTable = {
    [CliCommand.Window]: {
      [WindowMode.GetFocusedWindow]: () => {
        throw new Error('No active window found')
      },
    },
    [CliCommand.Keyboard]: { [KeyboardMode.InputText]: (options) => this.inputText(options) },
    [CliCommand.Mouse]: { [MouseMode.GetSelectedText]: () => '' },
    [CliCommand.Utils]: {
      [UtilsMode.CheckAccessibility]: () =>
        this.inTurn(async () => ((await this.keyboard.isAllowed()) ? 'TRUE' : 'FALSE')),
    },
    [CliCommand.Cursor]: {
      [CursorMode.IsPresent]: () => 'TRUE',
      [CursorMode.GetPosition]: () => {
        throw new Error('The desktop does not tell where the text cursor is')
      },
    },
    [CliCommand.Shortcut]: {
      // The desktop asks its user about keys that are taken.
      [ShortcutMode.CheckConflict]: () => 'FALSE',
      [ShortcutMode.BatchBind]: (options) => this.inTurn(() => this.bind(options)),
    },
  }

  run(command: string, mode: string, options: Options): Promise<string> {
    return runFrom(this.table, command, mode, options)
  }

  async close(): Promise<void> {
    this.isClosed = true
    this.keys.unbind()
    await Promise.race([this.typing, sleep(LAST_WORDS_MS)])
    await this.keyboard.close()
    await this.selections.handOver()
  }

  /** Two questions at once would cover each other. */
  private inTurn<Result>(question: () => Promise<Result>): Promise<Result> {
    const answer = this.questions.then(question)
    this.questions = answer.catch(() => {})
    return answer
  }

  /** Answers the keys that start a dictation, as the desktop has them. The options name the shortcuts to its user. */
  private async bind(options: Options): Promise<string> {
    const entries = await readShortcutFile(required(options, 'json-path'))
    if (entries.length === 0) this.keyboard.release()
    const given = await this.keys.bind(entries, options)
    const keys = given.get(ShortcutActionId.DICTATION_TOGGLE)
    if (!keys && entries.length > 0) throw new Error('The desktop has lent no keys')
    return keys ?? ''
  }

  /** One text after the other. */
  private async inputText(options: Options): Promise<string> {
    const wanted = required(options, 'type-text')
    const deadline = deadlineFor(wanted)
    const before = this.typing
    const typing = (async () => {
      await before
      if (this.isClosed || !wanted) return
      await this.waitForHands(deadline)
      const text = options['type-joined'] === 'true' ? this.joinToLast(wanted) : wanted
      await this.paste(text, deadline)
      this.last = { text: wanted, at: Date.now() }
    })()
    this.typing = typing.catch((error) => {
      // The same text then comes once more.
      if (error.message !== NO_TIME_TO_PASTE) this.last = undefined
    })
    await typing
    return ''
  }

  /** Whoever presses the dictation key again in that very moment makes another command of the keys that paste. */
  private async paste(text: string, deadline: number): Promise<void> {
    for (;;) {
      const startedAt = Date.now()
      try {
        return await pasteByDesktop(this.keyboard, this.selections, text, deadline, this.keys)
      } catch (error) {
        if (!this.keys.isHeld() && this.keys.releasedAt < startedAt) throw error
        await this.waitForHands(deadline)
      }
    }
  }

  /** What is still held would make another command of the keys that paste, and a locked screen would get the words. */
  private async waitForHands(deadline: number): Promise<void> {
    while (this.keys.isHeld() || Date.now() - this.keys.releasedAt < HANDS_MS || (await this.isLocked())) {
      if (Date.now() > deadline) throw new Error(NO_TIME_TO_PASTE)
      await sleep(POLL_MS)
    }
  }

  private async isLocked(): Promise<boolean> {
    if (!(await this.bus.ownerOf(LOCK.destination))) return false
    return await this.bus.call<boolean>(LOCK, 'GetActive').catch(() => false)
  }

  private joinToLast(text: string): string {
    const { last } = this
    if (!last || Date.now() - last.at > FOLLOWS_MS) return text
    return joinTexts(last.text, text).slice(last.text.length)
  }
}
