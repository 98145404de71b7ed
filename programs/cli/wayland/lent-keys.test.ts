/*
 * Plays the desktop's signals to a LentKeys and compares what it reports with what was done to the
 * keys. The mocked portal stores the listeners that bind() registers in signals, so a test binds
 * first and then calls Activated or Deactivated by hand. Time is fake, and sleeps end only as a
 * test advances the clock. The LentKeyboard is the real one, because LentKeys asks it which keys
 * were pressed for pasting.
 */
import type { Bus } from '@platform/linux/bus'
import { readKeyRepeat, untilAnswered } from '@platform/linux/desktop-keys'
import { ShortcutActionId } from '@shared/dictation/keys'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CODE, LentKeyboard } from './lent-keyboard'
import { LentKeys } from './lent-keys'

type Signal = (session: string, id: string, at: number) => void
const signals: Record<string, Signal> = {}

vi.mock('@platform/linux/desktop-keys')
// Fake timers replace the global setTimeout, not the one of this module, so sleeps are led through
// the global one, which is looked up at each call.
vi.mock('node:timers/promises', () => ({ setTimeout: (ms: number) => new Promise((done) => setTimeout(done, ms)) }))
vi.mock('@platform/linux/question-parent', () => ({ findQuestionParent: async () => '' }))
vi.mock('@platform/linux/portal', () => ({
  ANSWER: { granted: 0 },
  Portal: class {
    openSession = async () => ({ path: '/ours', onClosed: async () => {}, close: async () => {} })
    ask = async () => [0, { devices: 1 }]
    call = async () => {}
    readVersion = async () => 1
    async onSignal(name: string, listener: Signal) {
      signals[name] = listener
    }
  },
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const USUAL = { delay: 500, interval: 30 }
const [TAP, HOLD] = [0, 300]
const ENTRY = { key: '', longPress: TAP, doubleClick: 0, enabled: true, interception: true }

/**
 * "+" presses the keys or repeats them, "-" is the end that GNOME tells when the letter is let go first. "+500@1600" comes at
 * 500, and GNOME stands still until 1600.
 */
test.each([
  ['are held', USUAL, TAP, '+0 +500 +530 +560 -570', ['press 0']],
  ['are tapped twice at once', USUAL, TAP, '+0 -80 +200 -280', ['press 0', 'press 200']],
  ['are tapped, and Ctrl is let go first', USUAL, TAP, '+0 +300 +820', ['press 0', 'press 300', 'press 820']],
  ['were held for long before', USUAL, TAP, '+0 +500 +530 +700', ['press 0', 'press 700']],
  ['are tapped where none is repeated', undefined, TAP, '+0 +510', ['press 0', 'press 510']],
  ['are held while GNOME stands still', USUAL, TAP, '+0 +500@1600 +530@1600 -1700', ['press 0']],
  ['dictate while they are held', USUAL, HOLD, '+0 +500 +530 -540', ['down 0', 'longPress 300', 'release 540']],
  ['dictate on a busy computer', USUAL, HOLD, '+0 +590 +750 -760', ['down 0', 'longPress 300', 'release 760']],
  [
    'dictate, and are held again at once',
    USUAL,
    HOLD,
    '+0 +500 +530 +700 +1200 +1230 -1240',
    ['down 0', 'longPress 300', 'release 1240'],
  ],
  ['dictate, and Ctrl is let go first', USUAL, HOLD, '+0 +500 +530', ['down 0', 'longPress 300', 'release 1060']],
  [
    'dictate while GNOME stands still',
    USUAL,
    HOLD,
    '+0 +500@1600 +530@1600 -1700',
    ['down 0', 'longPress 300', 'release 1700'],
  ],
  ['dictate where none is repeated', undefined, HOLD, '+0 +5000', ['down 0', 'longPress 300', 'release 5000']],
])(
  'when the lent keys %s, each press counts, and none for ever',
  async (_case, repeat, longPress, events, expected) => {
    // Its user has changed that since dictation was switched on.
    vi.mocked(readKeyRepeat).mockResolvedValueOnce({ delay: 200, interval: 900 }).mockResolvedValue(repeat)
    const told: string[] = []
    const start = Date.now()
    const until = (ms: number) => vi.advanceTimersByTimeAsync(Math.max(0, start + ms - Date.now()))
    const stillUntil = Math.max(0, ...[...events.matchAll(/@(\d+)/g)].map(([, ms]) => Number(ms)))
    // The desktop answers no earlier than the latest time after an "@". Without that wait, watch()
    // would let go at 1000 (500 + 250 + 250), before the news of 500 arrives at 1600.
    vi.mocked(untilAnswered).mockImplementation(
      () => new Promise((done) => setTimeout(done, Math.max(0, start + stillUntil - Date.now()))),
    )
    // Rounded down to tens, as chained timers may add a millisecond. "release 1060" is the last
    // press at 530, the interval of 30 and twice the 250 of NEWS_MS.
    const report = (_id: string, _key: string, state: string) =>
      told.push(`${state} ${Math.floor((Date.now() - start) / 10) * 10}`)
    const keys = new LentKeys({} as Bus, report, new LentKeyboard({} as Bus, undefined))
    // bind() reads 200 and 900, and the first press reads the values of the case. By the old ones,
    // a repetition at 500 would miss the window from 200 to 220 and count as a new press.
    await keys.bind([{ ...ENTRY, id: 'toggle', longPress }], {})
    // In "+0 +300 +820", 300 is too early for a repetition, and 820 comes 520 ms after it, just
    // outside the window that starts at 500 and ends before 520. So all three count.
    for (const event of events.split(' ')) {
      const [at = 0, toldAt = at] = event.slice(1).split('@').map(Number)
      await until(toldAt)
      signals[event.startsWith('+') ? 'Activated' : 'Deactivated']?.('/ours', 'toggle', at)
    }
    await vi.advanceTimersByTimeAsync(5000)
    expect([told, keys.isHeld()]).toEqual([expected, false])
  },
)

test('the Shift that pastes a text makes no end of a dictation whose keys are pressed in that moment', async () => {
  vi.mocked(readKeyRepeat).mockResolvedValue(USUAL)
  const { DICTATION_TOGGLE, DICTATION_CANCEL } = ShortcutActionId
  const told: string[] = []
  const keyboard = new LentKeyboard({} as Bus, undefined)
  const keys = new LentKeys({} as Bus, (id) => told.push(id), keyboard)
  await keys.bind(
    [DICTATION_TOGGLE, DICTATION_CANCEL].map((id) => ({ ...ENTRY, id })),
    {},
  )
  const tapWithShift = () => {
    const at = Number(process.hrtime.bigint() / 1_000_000n)
    // While our own Shift is down, the keys for dictating look like those for cancelling, and
    // meantBy() turns them back into DICTATION_TOGGLE. Their end also comes as DICTATION_CANCEL,
    // which is not held, so release() falls back to the toggle.
    signals.Activated?.('/ours', DICTATION_CANCEL, at)
    signals.Deactivated?.('/ours', DICTATION_CANCEL, at)
    expect(keys.isHeld()).toBe(false)
  }
  const pasting = keyboard.use(
    () => false,
    async (press) => {
      await press(CODE.shift, true)
      tapWithShift()
      await press(CODE.shift, false)
    },
  )
  await vi.advanceTimersByTimeAsync(150)
  await pasting
  tapWithShift()
  expect(told).toEqual([DICTATION_TOGGLE, DICTATION_CANCEL])
})

test('keys that are held while another text is pasted go on dictating until they are let go', async () => {
  vi.mocked(readKeyRepeat).mockResolvedValue(USUAL)
  const told: string[] = []
  const keyboard = new LentKeyboard({} as Bus, undefined)
  const keys = new LentKeys({} as Bus, (_id, _key, state) => told.push(state), keyboard)
  await keys.bind([{ ...ENTRY, id: 'toggle', longPress: HOLD }], {})
  const pasting = keyboard.use(
    () => false,
    async (press) => {
      signals.Activated?.('/ours', 'toggle', 0)
      await press(CODE.insert, true)
    },
  )
  // Without the Insert, watch() would let go after 1000 ms (500 + 250 + 250). A key that we press
  // ends the repetitions, so their absence proves nothing, and the long press stays held.
  await vi.advanceTimersByTimeAsync(5000)
  await pasting
  expect([told, keys.isHeld()]).toEqual([['down', 'longPress'], true])
  // GNOME may not have told of their end. Whoever holds them again dictates on.
  signals.Activated?.('/ours', 'toggle', 6000)
  // Past the 300 ms of the long press, but short of the 750 ms after which watch() begins to ask
  // whether the keys are still held.
  await vi.advanceTimersByTimeAsync(2 * HOLD)
  signals.Deactivated?.('/ours', 'toggle', 6000 + 2 * HOLD)
  expect([told.slice(2), keys.isHeld()]).toEqual([['release', 'down', 'longPress', 'release'], false])
})
