/*
 * Carries out what the application asks for, looked up by command and mode in one table. Windows,
 * caret, selections and shortcuts are each left to their own module, and the answers are plain
 * strings. Texts are the exception to running side by side: they form a queue, and each is typed
 * or pasted, with the other way as a fallback. On a start after a kill, recover puts the keyboard
 * right; close stops the queue before it gives back keys and selections.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { ask, type XServer } from '@platform/linux/x11-server'
import {
  ANSWER_MS,
  CliCommand,
  CursorMode,
  KeyboardMode,
  MouseMode,
  ShortcutMode,
  SLOWEST_CHARACTER_MS,
  UtilsMode,
  WindowMode,
} from '@shared/dictation/helper-protocol'
import { joinTexts } from '@shared/utils/join-texts'
import { Caret, type Point } from './caret'
import { InputMethod } from './input-method'
import type { Keyboard } from './keyboard'
import { pasteText } from './pasting'
import { Selections } from './selections'
import type { Shortcuts } from './shortcuts'
import { SpareKeys } from './spare-keys'
import { typeText } from './typing'
import { activeWindow, describeFocusedWindow, focusWindow, listWindows } from './windows'

/** For a text that is being typed or pasted when the program has to end. */
export const LAST_WORDS_MS = 600
/** Who asked must hear that a text was not typed before he stops waiting, and takes it elsewhere. */
const SPARE_MS = 2000

export type Options = Record<string, string>
type Command = (options: Options) => Promise<string> | string
export type CommandTable = Partial<Record<CliCommand, Record<string, Command>>>

const asBoolean = (value: boolean) => (value ? 'TRUE' : 'FALSE')

export function required(options: Options, name: string): string {
  const value = options[name]
  if (value === undefined) throw new Error(`"${name}" is missing`)
  return value
}

export async function runFrom(table: CommandTable, command: string, mode: string, options: Options): Promise<string> {
  // Own properties only, so that a name such as "constructor" finds nothing inherited and is
  // refused as unknown.
  const modes = Object.hasOwn(table, command) ? table[command as CliCommand] : undefined
  const run = modes && Object.hasOwn(modes, mode) ? modes[mode] : undefined
  if (!run) throw new Error(`Unknown command: ${command} ${mode}`)
  return await run(options)
}

/** Until then somebody waits for the text. */
export const deadlineFor = (text: string) => Date.now() + ANSWER_MS - SPARE_MS + text.length * SLOWEST_CHARACTER_MS

/** Everything that the application may ask for, by command and mode. Whoever rejects answers "ERROR:". */
export class Commands {
  private readonly spareKeys: SpareKeys
  private readonly selections: Selections
  private readonly caret: Caret
  private readonly inputMethod = new InputMethod()
  /**
   * The end of the queue. It never rejects, because inputText stores it with the failure caught,
   * so one failed text does not block the next.
   */
  private typing: Promise<unknown> = Promise.resolve()
  /**
   * Set for texts that ask to be joined, and cleared when any text fails, since then nobody knows
   * what stands before the cursor.
   */
  private last?: { text: string; window: number; inputCount: number }
  private isClosed = false

  constructor(
    private readonly x: XServer,
    private readonly keyboard: Keyboard,
    private readonly shortcuts: Shortcuts,
  ) {
    this.spareKeys = new SpareKeys(x)
    this.selections = new Selections(x)
    this.caret = new Caret(x)
  }

  /**
   * Built before the constructor body has run, so the handlers must reach caret and selections
   * through this when called, not while the table is made.
   */
  private readonly table: CommandTable = {
    [CliCommand.Window]: {
      [WindowMode.GetAllWindows]: () => listWindows(this.x),
      [WindowMode.GetFocusedWindow]: () => describeFocusedWindow(this.x),
      [WindowMode.FocusOnWindow]: (options) => this.focus(options),
      [WindowMode.FocusOnWindowAndType]: async (options) => {
        await this.focus(options)
        return await this.inputText(options)
      },
    },
    [CliCommand.Keyboard]: { [KeyboardMode.InputText]: (options) => this.inputText(options) },
    [CliCommand.Mouse]: {
      [MouseMode.GetMouseLocation]: async () => await this.locate(await this.pointer()),
      [MouseMode.GetSelectedText]: () => this.selectedText(),
    },
    [CliCommand.Utils]: { [UtilsMode.CheckAccessibility]: () => 'TRUE' },
    [CliCommand.Cursor]: {
      // Programs that tell nothing are given the benefit of the doubt.
      [CursorMode.IsPresent]: async () => asBoolean((await this.caret.find()).isInput !== false),
      // Where no caret is known, the mouse pointer stands in for it.
      [CursorMode.GetPosition]: async () =>
        await this.locate((await this.caret.find()).caret ?? (await this.pointer())),
    },
    [CliCommand.Shortcut]: {
      [ShortcutMode.CheckConflict]: async (options) =>
        asBoolean(await this.shortcuts.isTaken(required(options, 'key'))),
      [ShortcutMode.BatchBind]: async (options) => {
        await this.shortcuts.bindFile(required(options, 'json-path'))
        return ''
      },
      // The key serves as its own id, and a longPress that is missing or no number becomes 0.
      [ShortcutMode.BindKey]: async ({ longPress, ...options }) => {
        const key = required(options, 'key')
        const entry = { id: key, key, doubleClick: 0, enabled: true, interception: true }
        await this.shortcuts.bind([{ ...entry, longPress: Number(longPress) || 0 }])
        return ''
      },
    },
  }

  run(command: string, mode: string, options: Options): Promise<string> {
    return runFrom(this.table, command, mode, options)
  }

  /** What a killed helper had not given back. */
  async recover(): Promise<void> {
    await this.keyboard.releaseForgotten()
    await this.spareKeys.recover()
  }

  /** Leaves the keyboard as it was found. */
  async close(): Promise<void> {
    // Comes first, so that texts still in the queue return untyped and the one being typed can
    // stop. Only then are keys and selections given back, after at most LAST_WORDS_MS.
    this.isClosed = true
    this.shortcuts.unbindAll()
    await Promise.race([this.typing, sleep(LAST_WORDS_MS)])
    this.keyboard.releaseAll()
    this.spareKeys.giveBack()
    await this.selections.handOver()
    // By its answer the server has done all that was asked before.
    await this.pointer()
  }

  private async focus(options: Options): Promise<string> {
    await focusWindow(this.x, Number(required(options, 'win-id')))
    return ''
  }

  /** One text after the other. */
  private async inputText(options: Options): Promise<string> {
    const wanted = required(options, 'type-text')
    const before = this.typing
    // Set before the wait for earlier texts, so time spent in the queue counts against it.
    const deadline = deadlineFor(wanted)
    const typing = (async () => {
      await before
      if (this.isClosed || !wanted) return
      const text = options['type-joined'] === 'true' ? await this.joinToLast(wanted) : wanted
      // False when an input method is active, in which case nothing is typed and the caller turns
      // to pasting.
      const type = async () =>
        !(await this.inputMethod.isActive()) &&
        (await typeText(this.x, this.keyboard, this.spareKeys, text, deadline, () => this.isClosed))
      const paste = (mustBePasted: boolean) =>
        pasteText(this.x, this.keyboard, this.selections, text, deadline, mustBePasted)

      // A direct text is typed first, and must be pasted if that is declined. Any other is pasted
      // first, may be typed if the paste is declined, and must be pasted if both are.
      const isDirect = options['type-method'] === 'direct'
      if (isDirect && (await type())) return
      // A program that is busy would lose what was copied in it.
      if (!(await paste(isDirect)) && !(await type())) await paste(true)
    })()
    // Only the stored promise swallows the error. The caller awaits the original one and hears of
    // the failure.
    this.typing = typing.catch(() => {
      this.last = undefined
    })
    await typing
    return ''
  }

  /** Puts a blank before a text that follows the last one directly. */
  private async joinToLast(text: string): Promise<string> {
    const { last } = this
    const { inputCount } = this.shortcuts
    const window = await activeWindow(this.x)
    this.last = { text, window, inputCount }
    // The text continues the last one only in the same window and with no input counted since.
    const followsLast = last?.window === window && last.inputCount === inputCount
    // After "One.", the text "Two." is joined to "One. Two.", and cutting off the first 4
    // characters leaves " Two." to be typed.
    return followsLast ? joinTexts(last.text, text).slice(last.text.length) : text
  }

  private async selectedText(): Promise<string> {
    const [window, owner] = [await activeWindow(this.x), await this.selections.ownerOf('PRIMARY')]
    // The primary selection may belong to a program in the background, whose text is not what the
    // user has selected here.
    return this.x.isSameProgram(window, owner) ? await this.selections.readText('PRIMARY') : ''
  }

  private async pointer(): Promise<Point> {
    const { rootX, rootY } = await ask<{ rootX: number; rootY: number }>((reply) =>
      this.x.client.QueryPointer(this.x.root, reply),
    )
    return { x: rootX, y: rootY }
  }

  /** From the bottom of the screen up. */
  private async locate({ x, y }: Point): Promise<string> {
    const { height } = await ask<{ height: number }>((reply) => this.x.client.GetGeometry(this.x.root, reply))
    // On a screen 1080 high, a point at x 10 and y 1000 gives "x:10;y:80".
    return `x:${x};y:${height - y}`
  }
}
