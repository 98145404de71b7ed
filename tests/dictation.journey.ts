/*
 * Speaks recorded sentences into a desktop's microphone and checks that dictation types them
 * whole, into a separate editor or the application's own test box. The sound server, the desk and
 * one open letter are shared, and the text in the letter grows from test to test. The order
 * matters: the first test switches dictation on as a newcomer would, the following ones change its
 * settings, and the last one replaces the key itself. A dictation consists of a beginning key, the
 * played sentence and an ending key, and the caller may replace either key action.
 */
import { cpSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  CONTROL_RIGHT,
  configure,
  type Desk,
  type Editor,
  isReady,
  speakInto,
  startAtDesk,
  startedFromSources,
  waitForStatus,
  watchFocus,
} from './support/dictation'
import { SENTENCES, type Sentence, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { TEST_TRANSDUCER } from './support/ml-engine'
import { type SoundServer, startSoundServer } from './support/sound-server'

const [FIRST, SECOND, , FOURTH] = SENTENCES

let sound: SoundServer
let desk: Desk
let letter: Editor
let dictate: ReturnType<typeof speakInto>

const xdotool = (...args: (string | number)[]) => desk.desktop.run('xdotool', ...args)

beforeAll(async () => {
  sound = await startSoundServer()
  desk = await startAtDesk(sound, startedFromSources())
  letter = await desk.openEditor('letter')
  dictate = speakInto(desk, letter, sound)
})
afterAll(async () => {
  await desk?.dispose()
  sound?.stop()
})

/**
 * Lower case, and without punctuation except the apostrophe: "Don't, he said." gives don't, he,
 * said. Text without a word gives an empty list instead of null.
 */
const wordsOf = (text: string) => text.toLowerCase().match(/[a-z']+/g) ?? []

/**
 * The error rate alone would let a cut sentence pass: ten words without the last one give 0.1,
 * well under 0.35. Therefore the first and the last word must also be exactly right.
 */
function expectWhole(text: string, said: Sentence): void {
  expect(wordErrorRate([{ text }], [said]), text).toBeLessThan(0.35)
  expect([wordsOf(text)[0], wordsOf(text).at(-1)]).toEqual([wordsOf(said.text)[0], wordsOf(said.text).at(-1)])
}

/**
 * xdotool prints lines such as X=40, which become { X: 40 }. Only digits are matched, so a
 * negative coordinate is left out of the result.
 */
async function findPlace(window: string): Promise<Record<string, number>> {
  const geometry = await xdotool('getwindowgeometry', '--shell', window)
  return Object.fromEntries([...geometry.matchAll(/(\w+)=(\d+)/g)].map(([, name, value]) => [name!, Number(value)]))
}

async function findPill() {
  // The search may name several windows, one on each line; the first one is taken.
  const [window] = (await desk.desktop.findWindow('Dictation')).split('\n')
  return findPlace(window!)
}

test('a newcomer switches dictation on, and speaks into any program', async () => {
  const { app, desktop } = desk
  await app.page.getByTestId('home-card-dictation').click()
  await app.page.getByTestId('dictation-switch').click()
  const box = app.page.getByTestId('dictation-test-box')
  await box.waitFor()
  await isReady(app)

  await letter.focus()
  // Where the pill stands when a busy editor doesn't tell its cursor in time.
  await xdotool('mousemove', '--window', letter.window, 40, 40)
  // Records which windows get the focus during both dictations. At the end the letter must be the
  // only one, which shows that the pill never took the focus away.
  const stopWatching = await watchFocus(desktop)
  let pill: Record<string, number> = {}
  const end = async () => {
    // Measured before the ending key, while the dictation is still running and its pill is on the
    // screen.
    pill = await findPill()
    await xdotool('key', CONTROL_RIGHT)
  }
  expectWhole(await dictate(FIRST, { end }), FIRST)
  // The text begins in the corner of the letter, below its menu.
  const { X = 0, Y = 0 } = await findPlace(letter.window)
  expect(pill).toMatchObject({ WIDTH: 36, HEIGHT: 36 })
  // A pill 40 to the right and 60 below the corner is about 72 away and passes.
  expect(Math.hypot(pill.X! - X, pill.Y! - Y)).toBeLessThan(120)
  expectWhole(await dictate(SECOND), SECOND)
  expect(stopWatching()).toEqual([Number(letter.window)])

  // Keys go to the active window, so xdotool waits here until the application's own window has
  // become active.
  await xdotool('windowactivate', '--sync', await desktop.findWindow('Quillmere'))
  await box.click()
  await xdotool('key', CONTROL_RIGHT)
  await waitForStatus(app, 'dictating')
  await sound.speak(FIRST.path)
  await xdotool('key', CONTROL_RIGHT)
  // The text comes some time after the key, so the last word is awaited first and the whole
  // sentence compared after that.
  await expect.poll(async () => wordsOf(await box.inputValue()).at(-1)).toBe(wordsOf(FIRST.text).at(-1))
  expectWhole(await box.inputValue(), FIRST)

  // The switch was set by hand in this test, and dictation has to become ready after a restart
  // without touching it again.
  await app.restart()
  await shown(app)
  await isReady(app)
  await letter.focus()
  expectWhole(await dictate(FIRST), FIRST)
})

test('whoever holds the key again before the text is there, and speaks on, gets every word', async () => {
  await configure(desk, { shortcutMode: 'LONG_PRESS' })
  await letter.focus()
  // The letter already holds earlier sentences. Its length now is where the new text begins.
  const before = await letter.read()
  for (const { path } of [FIRST, SECOND]) {
    await xdotool('keydown', CONTROL_RIGHT)
    // With nobody recording, this list is blank. The sentence is played only once something takes
    // sound from the source, or its beginning could be lost.
    await expect.poll(() => sound.pactl('list', 'short', 'source-outputs')).not.toBe('')
    await sound.speak(path)
    // The next round presses the key again at once, without waiting for the text of this one.
    await xdotool('keyup', CONTROL_RIGHT)
  }
  // Nothing but punctuation may follow the last word of the second sentence. Comparing any earlier
  // would count words as lost that are still on their way.
  await expect.poll(letter.read).toMatch(new RegExp(`${wordsOf(SECOND.text).at(-1)}\\W*$`, 'i'))
  const text = (await letter.read()).slice(before.length)
  expect(wordErrorRate([{ text }], [FIRST, SECOND]), text).toBeLessThan(0.35)
})

test.each([
  [
    'a long press',
    { shortcutMode: 'LONG_PRESS', realtimeDictation: true },
    { begin: () => xdotool('keydown', CONTROL_RIGHT), end: () => xdotool('keyup', CONTROL_RIGHT) },
  ],
  [
    'two taps, and an engine that stays loaded',
    { shortcutMode: 'DOUBLE_CLICK', engineMemoryMode: 'resident' },
    {
      // Both presses go out in one call of xdotool, which keeps them close enough together to
      // count as a double one.
      begin: () => xdotool('key', CONTROL_RIGHT, CONTROL_RIGHT),
      end: () => xdotool('key', CONTROL_RIGHT, CONTROL_RIGHT),
    },
  ],
  ['the streaming engine', { model: TEST_TRANSDUCER }, {}],
])('it also works with %s', async (_case, general, keys) => {
  const model = join(import.meta.dirname, 'fixtures', 'models', TEST_TRANSDUCER)
  // Copied before the settings name it, so that the model is in its place when the last case
  // chooses it.
  cpSync(model, join(desk.app.userData, 'data', 'models', TEST_TRANSDUCER), { recursive: true })
  await configure(desk, general)
  await letter.focus()
  // In the first sentence, the small model hears another last word when it comes a few milliseconds later.
  for (const sentence of [SECOND, FOURTH]) expectWhole(await dictate(sentence, keys), sentence)
})

// The last one, since the key stays what it was made here.
test('the key can be a combination that the user has recorded', async () => {
  const { app, desktop } = desk
  await app.page.getByTestId('home-card-dictation').click()
  await buttonOf(app)('Modify Shortcut Key').click()
  await app.page.getByRole('radio', { name: 'Custom' }).click()
  await buttonOf(app)('Click to start recording').click()
  // The page was being clicked through the browser, whereas xdotool types into the active window,
  // so the application's window has to be that one.
  await xdotool('windowactivate', '--sync', await desktop.findWindow('Quillmere'))
  await xdotool('key', 'ctrl+shift+k')
  await app.page.getByText('Shortcut is valid').waitFor()
  await buttonOf(app)('Save Settings').click()
  // Waits until the recorded key is among the bindings; pressed sooner, the combination might not
  // start anything.
  await expect.poll(async () => JSON.stringify(await app.action('shortcut.getAllShortcutBindings'))).toContain('"K"')
  await letter.focus()
  // The combination works like a tap: the same press begins and ends the dictation.
  const press = () => xdotool('key', 'ctrl+shift+k')
  expectWhole(await dictate(SECOND, { begin: press, end: press }), SECOND)
})
