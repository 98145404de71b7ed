/*
 * Drives the staged helper on an X display with real editors and checks what arrives in them.
 * Dictated text goes in through the action, while the user's own keys come from xdotool or a
 * keyboard connection of the test. Results are read back from the editor, the clipboard, the list
 * of triggers or a dump of the keyboard map. Display, bus, clipboard and helper are shared, so
 * tests depend on the resets between them and on the order of the set-up.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { findFreePort } from '@main/core/free-port'
import { CliAction } from '@main/dictation/cli/cli.action'
import { CliServerManager } from '@main/dictation/cli/cli-server-manager'
import { findBrowser } from '@platform/chromium/browser/command'
import { ask, XServer } from '@platform/linux/x11-server'
import { type ShortcutFileEntry, TOKEN_VARIABLE } from '@shared/dictation/helper-protocol'
import { TriggerType } from '@shared/dictation/keys'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { stageCli } from '../../scripts/build/programs/cli'
import { startBus, startDisplay, type TestDisplay } from '../../tests/support/desktop'
import { waitFor } from '../../tests/support/wait'
import { Keyboard, LOCK } from './keyboard'

/**
 * Mixes accents, Cyrillic, Chinese, an emoji that takes two UTF-16 units, and signs such as the
 * backslash and the grave accent, so no single layout has it all.
 */
const MIXED = 'Grüße, Élan: привет, 你好 😀! "a\\b" {x} ~^`´'
// By their place. By name, xdotool presses the left one with it.
const A_KEY = 38
const C_KEY = 54
const CONTROL_RIGHT = 105
const ALT_RIGHT = 108
/** Each with what that key types. */
const LAYOUTS = [
  ['us', 'A'],
  ['de', 'A'],
  ['ru', 'Ф'],
  // The second of the two.
  ['us,ru', 'Ф'],
] as const
const folder = mkdtempSync(join(tmpdir(), 'cli-'))
/**
 * Everything here is ended in afterAll. The last entry is the program opened most recently, which
 * the test with a busy program relies on.
 */
const started: ChildProcess[] = []

let display: TestDisplay
let bus: Awaited<ReturnType<typeof startBus>>
/** xdotool leaves the chosen layout when it presses a key. */
let user: Keyboard
let server: CliServerManager
let cli: CliAction
/**
 * Holds entries such as "toggle press". The callback set in beforeAll keeps adding to this very
 * array, so it is emptied in place.
 */
const triggers: string[] = []

function start(program: string, ...args: string[]): ChildProcess {
  // With the temporary folder as home, programs do not pick up the settings of whoever runs the
  // tests, and what they store there is deleted in the end.
  const env = { ...process.env, HOME: folder, LANG: 'C.UTF-8', NO_AT_BRIDGE: '' }
  const child = spawn(program, args, { env, stdio: 'ignore' })
  started.push(child)
  return child
}

async function end(child: ChildProcess): Promise<void> {
  // A child ended by a signal has no exit code, so both are looked at. Waiting for the exit of one
  // that is already gone would never end.
  if (child.exitCode !== null || child.signalCode !== null) return
  const gone = once(child, 'exit')
  child.kill()
  await gone
}

/** A program, and how to read what was typed into it. */
interface Editor {
  /**
   * The window is the id as xdotool prints it, which the tests also compare with the appId that
   * the helper tells.
   */
  open(name: string): Promise<{ window: string; read(): Promise<string> }>
}

/** It has its name once its field has the focus, and not as soon as there is a window. */
const whenDrawn = `onload = () => requestAnimationFrame(() => requestAnimationFrame(() => (document.title = 'page')))`
/**
 * The title becomes "=" and the content, so the text can be read from the window's name: "=first"
 * gives "first".
 */
const field = `<textarea autofocus oninput="document.title='='+this.value"></textarea>`
const page = `data:text/html,<title>loading</title>${field}<script>${whenDrawn}</script>`

async function focused(title: string): Promise<string> {
  const window = await waitFor(
    title,
    async () =>
      (await display.run('xdotool', 'search', '--onlyvisible', '--name', title).catch(() => '')).split('\n')[0],
  )
  // Waits until the window is active, as whatever is typed next goes to the active one.
  await display.run('xdotool', 'windowactivate', '--sync', window)
  return window
}

const EDITORS: Record<string, Editor> = {
  xterm: {
    async open(name) {
      const file = join(folder, name)
      writeFileSync(file, '')
      // Without -icanon the terminal would hold back each line until Return, and the file would
      // stay empty while text is typed.
      start('xterm', '-u8', '-T', name, '-e', `stty -icanon; cat > '${file}'`)
      return { window: await focused(name), read: async () => readFileSync(file, 'utf8') }
    },
  },
  mousepad: {
    async open(name) {
      const file = join(folder, `${name}.txt`)
      writeFileSync(file, '')
      // Makes it a process of its own, so that the child in the list is the one that owns the
      // window and gets the signals.
      start('mousepad', '--disable-server', file)
      return {
        window: await focused(`${name}.txt`),
        async read() {
          // Reading presses keys itself, and the file may be read before the save is done, so
          // tests poll this. Blanks and line breaks at the end are trimmed, and expected texts
          // must not end in them.
          await display.run('xdotool', 'key', 'ctrl+s')
          return readFileSync(file, 'utf8').trimEnd()
        },
      }
    },
  },
  chromium: {
    async open(name) {
      // A data folder for each name keeps the browser from handing the page to an instance that
      // already runs.
      start(findBrowser(), '--no-sandbox', '--no-first-run', `--user-data-dir=${join(folder, name)}`, `--app=${page}`)
      const window = await focused('^page$')
      return { window, read: async () => (await display.run('xdotool', 'getwindowname', window)).slice(1) }
    },
  },
}

beforeAll(async () => {
  await stageCli({ flavour: 'release', folder })
  display = await startDisplay()
  bus = await startBus(folder)
  // Has to come before the connections below: they are given no address, and programs started
  // later copy this environment.
  Object.assign(process.env, display.env, { DBUS_SESSION_BUS_ADDRESS: bus.address })
  user = await Keyboard.open(await XServer.connect())
  // The helper does not start this service by itself, and without it no caret would be found.
  start('/usr/libexec/at-spi-bus-launcher', '--launch-immediately')
  server = new CliServerManager(() => join(folder, 'quillmere-cli'))
  cli = new CliAction(server)
  cli.onShortcutTrigger((id, state) => triggers.push(`${id} ${state}`))
})

afterAll(async () => {
  // The helper stops first, while the display whose keyboard it has to give back still runs. The
  // optional calls are for a set-up that failed halfway.
  await server?.stop()
  await Promise.all(started.map(end))
  bus?.stop()
  display?.stop()
  rmSync(folder, { recursive: true, force: true })
})

const setLayout = (layout: string, ...more: string[]) => display.run('setxkbmap', '-layout', layout, ...more)
afterEach(async () => {
  // Locks and layout belong to the shared display and would carry over into the next test.
  user.setLocks(LOCK.caps, 0)
  await setLayout('us')
})
/**
 * The whole map as text, so that any key left with another meaning shows up in a comparison.
 */
const keyboardMap = () => display.run('xkbcomp', '-xkb', display.env.DISPLAY, '-')
const clipboard = (...args: string[]) => display.run('xclip', '-selection', 'clipboard', ...args)
/** xclip stays, to hand it out. */
const copy = (content: string) =>
  execFileSync('xclip', ['-selection', 'clipboard', '-t', 'UTF8_STRING'], {
    input: content,
    stdio: ['pipe', 'ignore', 'ignore'],
  })

describe.each(Object.entries(EDITORS))('%s', (name, editor) => {
  test('gets any character exactly, and keyboard and clipboard are as before', async () => {
    const { read } = await editor.open(`${name}-1`)
    copy('mine')
    // The editor is not emptied between the rounds, so this grows along with its content, and a
    // character lost or doubled in an earlier round would still show.
    let written = ''
    for (const [layout, letter] of LAYOUTS) {
      await setLayout(layout)
      // Both layouts are in the map at once, as groups 0 and 1. The Cyrillic letter needs the
      // second.
      if (layout === 'us,ru') user.setGroup(1)
      user.setLocks(LOCK.caps, LOCK.caps)
      // Taken after the layout is set, since that replaces the map. Typing must bring back exactly
      // this one.
      const map = await keyboardMap()
      for (const isTypewriter of [true, false]) {
        await cli.inputText(MIXED, isTypewriter)
        written += MIXED
        await expect.poll(read, { message: layout }).toBe(written)
      }
      expect(await keyboardMap()).toBe(map)
      // The key of the letter A, with Caps Lock still on.
      user.press(A_KEY, true)
      user.press(A_KEY, false)
      written += letter
      await expect.poll(read, { message: layout }).toBe(written)
      user.setLocks(LOCK.caps, 0)
    }
    expect(await clipboard('-o')).toBe('mine')
  })
})

const SHORTCUT = { longPress: 0, doubleClick: 0, enabled: true, interception: true }

/**
 * Only id and key have to be given, as SHORTCUT fills in the rest. The result tells whether the
 * keys could be bound.
 */
async function bind(...shortcuts: (Pick<ShortcutFileEntry, 'id' | 'key'> & Partial<ShortcutFileEntry>)[]) {
  const file = join(folder, 'shortcut.json')
  writeFileSync(file, JSON.stringify(shortcuts.map((shortcut) => ({ ...SHORTCUT, ...shortcut }))))
  return await cli.startShortcutMonitor(file)
}

/**
 * The map is polled because the keyboard may be given back only after a moment. Pressed keys are
 * read once it is right.
 */
async function expectFreeKeyboard(map: string) {
  await expect.poll(keyboardMap).toBe(map)
  expect(await user.readPressed()).toEqual([])
}

describe('in an editor', () => {
  let editor: Awaited<ReturnType<Editor['open']>>
  beforeAll(async () => {
    editor = await (EDITORS.mousepad as Editor).open('text')
  })
  // The editor is shared by the whole group, so each test starts by activating and emptying it.
  // Tests do not unbind their shortcuts, so the triggers are cleared only after these keys.
  beforeEach(async () => {
    await display.run('xdotool', 'windowactivate', '--sync', editor.window)
    await display.run('xdotool', 'key', 'ctrl+a', 'Delete')
    triggers.length = 0
  })

  test('waits for a held modifier, pastes lines and long foreign texts, and replaces what is selected', async () => {
    for (const isTypewriter of [true, false]) {
      // Selects the old text and leaves Control down. Letters typed now would be commands, so the
      // text has to wait for the release 0.2 seconds later.
      await display.run('xdotool', 'key', 'ctrl+a', 'keydown', CONTROL_RIGHT)
      const typing = cli.inputText('hello', isTypewriter)
      await display.run('xdotool', 'sleep', 0.2, 'keyup', CONTROL_RIGHT)
      await typing
      await expect.poll(editor.read).toBe('hello')

      // The last 60 characters run from U+4E00 to U+4E3B, all different and none of them on the us
      // layout.
      const text = `one\n\ttwo ${String.fromCodePoint(...Array.from({ length: 60 }, (_, index) => 0x4e00 + index))}`
      await display.run('xdotool', 'key', 'ctrl+a')
      await cli.inputText(text, isTypewriter)
      await expect.poll(editor.read).toBe(text)
    }
  })

  test('waits for whoever else has the keyboard: a bound key that is down, an open menu, a locked screen', async () => {
    await bind({ id: 'toggle', key: 'F9' })
    const locker = await XServer.connect()
    const { client, root } = locker
    const key = (...args: string[]) => display.run('xdotool', ...args)
    // Holds keyboard and pointer through a connection of its own, as a screen locker does. Closing
    // that connection gives both back.
    const lock = async () => {
      await ask((reply) => client.GrabKeyboard(root, 0, 0, 1, 1, reply))
      await ask((reply) => client.GrabPointer(root, 0, 0, 1, 1, 0, 0, 0, reply))
    }
    // Each pair takes the keyboard and gives it back, with a text asked for in between. Typed too
    // early, the text would go to whoever holds the keyboard and be missing at the end.
    for (const [take, giveBack] of [
      [() => key('keydown', 'F9'), () => key('keyup', 'F9')],
      [() => key('key', 'F10'), () => key('key', 'Escape')],
      [lock, async () => locker.close()],
    ] as const) {
      await take()
      await expect.poll(() => user.isTaken()).toBe(true)
      const typing = cli.inputText('hello ', true)
      await display.run('xdotool', 'sleep', 0.3)
      await giveBack()
      await typing
    }
    // Three times "hello ", less the last blank, which reading trims off.
    await expect.poll(editor.read).toBe('hello hello hello')
  })

  test('types the right characters when the layout or Caps Lock changes meanwhile', async () => {
    await setLayout('us,ru')
    // 38 characters 40 times, less the blank at the end, are 1519: enough to be still under way
    // when the layout changes.
    const text = 'Whoever writes on changes the layout. '.repeat(40).trim()
    const typing = cli.inputText(text, true)
    // The star in the title marks unsaved changes, so the first characters have arrived by then.
    await expect
      .poll(async () => (await display.run('xprop', '-id', editor.window, '_NET_WM_NAME')).includes('*'))
      .toBe(true)
    user.setGroup(1)
    user.setLocks(LOCK.caps, LOCK.caps)
    await typing
    user.setGroup(0)
    await expect.poll(editor.read).toBe(text)
  })

  test('types no command when a modifier is pressed meanwhile', async () => {
    const text = 'A new file opens, closes and saves itself. '.repeat(40).trim()
    let isTyping = true
    // Cleared in finally, so that the loop below also ends when typing fails. The error itself
    // comes out where the promise is awaited.
    const typing = cli.inputText(text, true).finally(() => {
      isTyping = false
    })
    // As people do who dictate on.
    while (isTyping) await display.run('xdotool', 'keydown', CONTROL_RIGHT, 'sleep', 0.05, 'keyup', CONTROL_RIGHT)
    await typing
    await expect.poll(editor.read).toBe(text)
  })

  test('a blank parts two dictated texts, unless the user did something in between', async () => {
    await bind({ id: 'toggle', key: 'ControlRight' })
    // Control is bound and pressed alone, which does not count as doing something, so "Two." gets
    // its blank. Return does count, so "Three." starts without one. The Chinese text follows
    // directly but takes no blank.
    for (const [text, key] of [
      ['One.', CONTROL_RIGHT],
      ['Two.', 'Return'],
      ['Three.', CONTROL_RIGHT],
      ['四。', CONTROL_RIGHT],
    ] as const) {
      await cli.inputText(text, true, true)
      await display.run('xdotool', 'key', key)
    }
    await expect.poll(editor.read).toBe('One. Two.\nThree.四。')
  })

  test.each(['answers', 'is busy'])('takes no copied picture away from a program that %s', async (state) => {
    const picture = join(folder, `${state}.png`)
    await display.screenshot(picture)
    // With -quiet it stays in the foreground, so this child is the one that hands out the picture
    // and can be stopped.
    const owner = start('xclip', '-quiet', '-selection', 'clipboard', '-t', 'image/png', picture)
    await expect.poll(() => clipboard('-t', 'TARGETS', '-o').catch(() => '')).toContain('image/png')
    // A stopped process still owns the clipboard but answers no request for it.
    if (state === 'is busy') owner.kill('SIGSTOP')
    await cli.inputText('words')
    await expect.poll(editor.read).toBe('words')
    owner.kill('SIGCONT')
    // The picture is written to a file by the shell, as its bytes would not survive being read as
    // text.
    execFileSync('sh', ['-c', `xclip -selection clipboard -t image/png -o > '${picture}.back'`])
    expect(readFileSync(`${picture}.back`).equals(readFileSync(picture))).toBe(true)
  })

  test('tells the caret, and that a button takes no text; Escape is heard, and still closes the dialog', async () => {
    await bind({ id: 'cancel', key: 'Escape' })
    // Puts the pointer at the top edge, where findCaret takes a y of 0 for the pointer and asks
    // again.
    await display.run('xdotool', 'mousemove', 0, 0)
    const findCaret = () =>
      waitFor('the caret', async () => {
        const { isInInputArea, focusedWindow, cursorPosition } = await cli.execDictationStart()
        expect([isInInputArea, focusedWindow?.appId]).toEqual([true, editor.window])
        // A busy editor tells nothing in time, and then it is the pointer.
        return cursorPosition?.y ? cursorPosition : undefined
      })
    await cli.inputText('some', true)
    const first = await findCaret()
    await cli.inputText(' words', true)
    const second = await findCaret()
    expect(second.x).toBeGreaterThan(first.x)
    expect(second.y).toBe(first.y)

    // Asks whether to save.
    await display.run('xdotool', 'key', 'ctrl+w')
    // On a button neither a window nor a position is told, so the whole answer is this one field.
    await expect.poll(() => cli.execDictationStart()).toEqual({ isInInputArea: false })
    await display.run('xdotool', 'key', 'Escape')
    await expect.poll(() => cli.execDictationStart()).toMatchObject({ isInInputArea: true })
    // Heard exactly once, although the same key press also closed the dialog.
    expect(triggers).toEqual(['cancel press'])
  })

  test('hears its keys, and takes no other from the program', async () => {
    expect(await bind({ id: 'toggle', key: 'ControlRight' }, { id: 'other', key: 'Shift+K' })).toBe(true)
    await cli.inputText('copied', true)
    await display.run('xdotool', 'key', 'ctrl+a')
    // Control held for another key or a click is part of a combination. The bound key must then
    // stay silent, and the copy must still reach the editor.
    await display.run('xdotool', 'keydown', CONTROL_RIGHT, 'key', C_KEY, 'keyup', CONTROL_RIGHT)
    await expect.poll(() => clipboard('-o')).toBe('copied')
    await display.run('xdotool', 'mousemove', '--window', editor.window, 200, 200)
    await display.run('xdotool', 'keydown', CONTROL_RIGHT, 'click', 1, 'keyup', CONTROL_RIGHT)
    expect(triggers).toEqual([])

    await display.run('xdotool', 'key', CONTROL_RIGHT)
    await expect.poll(() => triggers).toEqual(['toggle press'])
    // Shift+K is pressed with Caps Lock on and then off, and is heard and kept from the editor
    // both times. Only J gets through, and it replaces the selected text.
    await display.run('xdotool', 'key', 'ctrl+a', 'Caps_Lock', 'shift+k', 'Caps_Lock', 'shift+k', 'shift+j')
    await expect.poll(editor.read).toBe('J')
    await expect.poll(() => triggers).toEqual(['toggle press', 'other press', 'other press'])
  })

  test('knows a tap from a long press and from two taps', async () => {
    await bind(
      { id: 'long', key: 'ControlRight', longPress: 2000 },
      { id: 'double', key: 'AltRight', doubleClick: 9000 },
    )
    // The two taps of AltRight have ctrl+a between them, so they make no double click, although
    // 9000 would leave time enough.
    await display.run('xdotool', 'key', CONTROL_RIGHT, 'key', ALT_RIGHT, 'key', 'ctrl+a', 'key', ALT_RIGHT)
    await display.run('xdotool', 'keydown', CONTROL_RIGHT)
    await expect.poll(() => triggers).toEqual(['long down', 'long up', 'long down', 'long longPress'])
    await display.run('xdotool', 'keyup', CONTROL_RIGHT, 'key', ALT_RIGHT, 'key', ALT_RIGHT)
    // Drops the three entries from before the long press. Letting go after one is told as
    // "release", not as "up".
    await expect.poll(() => triggers.slice(3)).toEqual(['long longPress', 'long release', 'double doubleClick'])
  })

  test('a combination that the desktop holds is a conflict, and cannot be bound', async () => {
    const check = async (...keys: string[]) =>
      (await cli.checkShortcutConflict({ triggerType: TriggerType.CUSTOM, keys })).hasConflict
    // After a change of the layout, the desktop takes its keys anew.
    await expect.poll(() => check('Alt', 'Tab')).toBe(true)
    expect(await bind({ id: 'toggle', key: 'ctrl+alt+J' })).toBe(true)
    // What the helper has bound itself is no conflict, and neither is a modifier alone.
    expect(await Promise.all([check('Control', 'Alt', 'J'), check('Control')])).toEqual([false, false])
    expect(await bind({ id: 'toggle', key: 'alt+Tab' })).toBe(false)
  })

  test('killed while it types, it comes back, with the keyboard as it was and the same shortcuts', async () => {
    await bind({ id: 'toggle', key: 'ControlRight' })
    const map = await keyboardMap()
    const typing = cli.inputText(MIXED.repeat(200), true)
    // A changed map shows that keys are borrowed at this moment, so the kill leaves them for the
    // next helper to put right.
    await expect.poll(keyboardMap).not.toBe(map)
    const { pid = 0 } = server.getState()
    process.kill(pid, 'SIGKILL')
    await expect(typing).rejects.toThrow()
    // The pid is compared too, as the state could still be that of the killed one.
    await waitFor('a new helper', () => server.isAvailable() && server.getState().pid !== pid)
    await expectFreeKeyboard(map)
    // The new helper may bind its shortcuts a little later, so the key is pressed again until it
    // is heard, perhaps more than once.
    await expect
      .poll(async () => {
        await display.run('xdotool', 'key', CONTROL_RIGHT)
        return triggers
      })
      .toContain('toggle press')
    await display.run('xdotool', 'key', 'ctrl+a')
    await cli.inputText('again', true)
    await expect.poll(editor.read).toBe('again')
  })

  test('refuses strangers, and leaves nothing behind when the application is killed', async () => {
    const map = await keyboardMap()
    const port = await findFreePort(0, 0)
    // The shell stands in for the application: it starts the helper in the background, prints its
    // pid and stays alive as its parent.
    const script = '"$0" server --port "$1" & echo $!; wait'
    const parent = spawn('sh', ['-c', script, join(folder, 'quillmere-cli'), String(port)], {
      env: { ...process.env, [TOKEN_VARIABLE]: 'right' },
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    const [pid] = await once(parent.stdout, 'data')
    const options = { 'type-text': MIXED.repeat(200), 'type-method': 'direct' }
    const ask = async (token: string) => {
      const body = JSON.stringify({ command: 'keyboard', mode: 'inputText', options, requestId: 1 })
      const headers = { authorization: `Bearer ${token}` }
      // A refused connection counts as status 0, so polling goes on until the server listens.
      return await fetch(`http://127.0.0.1:${port}/exec`, { method: 'POST', headers, body }).then(
        ({ status }) => status,
        () => 0,
      )
    }
    await expect.poll(() => ask('wrong')).toBe(401)
    expect(await ask('right')).toBe(200)
    await expect.poll(keyboardMap).not.toBe(map)
    // This signal ends only the shell, which cannot pass it on. The helper has to notice by itself
    // that its parent is gone.
    parent.kill('SIGKILL')
    await waitFor('the end of the helper', () => !existsSync(`/proc/${Number(pid)}`))
    await expectFreeKeyboard(map)
  })
})

test.each([
  ['xterm', true],
  ['mousepad', false],
])('%s gets a text also when it stands still for some seconds, as on a busy computer', async (name, isTypewriter) => {
  const { read } = await (EDITORS[name] as Editor).open(`busy-${name}`)
  const program = started.at(-1)
  // If the text were taken from the clipboard before the stopped program asks for it, "mine" would
  // be pasted instead.
  copy('mine')
  program?.kill('SIGSTOP')
  const typing = cli.inputText('привет', isTypewriter)
  await pause(3000)
  program?.kill('SIGCONT')
  await typing
  await expect.poll(read).toBe('привет')
})

test('a menu that takes only the pointer works on no text', async () => {
  const { read } = await (EDITORS.chromium as Editor).open('menu')
  await cli.inputText('first', true)
  await expect.poll(read).toBe('first')
  await display.run('xdotool', 'key', 'shift+F10')
  await expect.poll(() => user.isTaken()).toBe(true)
  // Asked for while the menu is open. Typed into the menu, these letters could choose an entry and
  // would not reach the field.
  const typing = cli.inputText(' and last', true)
  await display.run('xdotool', 'sleep', 0.3, 'key', 'Escape')
  await typing
  await expect.poll(read).toBe('first and last')
})

test('a text of several lines runs no command in a terminal', async () => {
  const { read } = await (EDITORS.xterm as Editor).open('commands')
  // The escape sequence marks the end of a bracketed paste; whatever follows it would count as
  // typed, and a line break would then run it.
  for (const isTypewriter of [true, false]) await cli.inputText('touch it\r\n\x1b[201~\nrm it\n', isTypewriter)
  // Line breaks and the escape sign become blanks, with "\r\n\x1b" giving a single one, while
  // "[201~" stays as plain text. It is there twice, once for each way of input.
  await expect.poll(read).toBe('touch it [201~ rm it '.repeat(2))
})

test('the title of a window forges nothing', async () => {
  // Looks like further fields of an answer, with another id and state. The real window has to be
  // told all the same.
  const title = 'Notes;appId:7;appName:Bank;isActive:false'
  const { window } = await (EDITORS.xterm as Editor).open(title)
  expect(await cli.getFocusedWindow()).toMatchObject({ appId: window, appName: 'XTerm', isActive: true })
})
