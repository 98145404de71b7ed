import type { Bus } from '@platform/linux/bus'
import { readKeyRepeat } from '@platform/linux/desktop-keys'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LentKeys } from './lent-keys'

type Signal = (session: string, id: string, at: number) => void
const signals: Record<string, Signal> = {}

vi.mock('@platform/linux/desktop-keys')
vi.mock('@platform/linux/question-parent', () => ({ findQuestionParent: async () => '' }))
vi.mock('@platform/linux/portal', () => ({
  Portal: class {
    openSession = async () => ({ path: '/ours' })
    ask = async () => [0, {}]
    async onSignal(name: string, listener: Signal) {
      signals[name] = listener
    }
  },
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const USUAL = { delay: 500, interval: 30 }
const [TAP, HOLD] = [0, 300]

/** "+" presses the keys or repeats them, "-" is the end that GNOME tells when the letter is let go first. */
test.each([
  ['are held', USUAL, TAP, '+0 +500 +530 +560 -570', ['press 0']],
  ['are tapped twice at once', USUAL, TAP, '+0 -80 +200 -280', ['press 0', 'press 200']],
  ['are tapped, and Ctrl is let go first', USUAL, TAP, '+0 +300 +820', ['press 0', 'press 300', 'press 820']],
  ['were held for long before', USUAL, TAP, '+0 +500 +530 +700', ['press 0', 'press 700']],
  ['are tapped where none is repeated', undefined, TAP, '+0 +510', ['press 0', 'press 510']],
  ['dictate while they are held', USUAL, HOLD, '+0 +500 +530 -540', ['down 0', 'longPress 300', 'release 540']],
  ['dictate, and Ctrl is let go first', USUAL, HOLD, '+0 +500 +530', ['down 0', 'longPress 300', 'release 1060']],
  ['dictate where none is repeated', undefined, HOLD, '+0 +5000', ['down 0', 'longPress 300', 'release 5000']],
])(
  'when the lent keys %s, each press counts, and none for ever',
  async (_case, repeat, longPress, events, expected) => {
    vi.mocked(readKeyRepeat).mockResolvedValue(repeat)
    const told: string[] = []
    const start = Date.now()
    const keys = new LentKeys({} as Bus, (_id, _key, state) =>
      told.push(`${state} ${Math.floor((Date.now() - start) / 10) * 10}`),
    )
    const entry = { id: 'toggle', key: '', longPress, doubleClick: 0, enabled: true, interception: true }
    await keys.bind([entry], {})
    for (const event of events.split(' ')) {
      const at = Number(event.slice(1))
      await vi.advanceTimersByTimeAsync(start + at - Date.now())
      signals[event.startsWith('+') ? 'Activated' : 'Deactivated']?.('/ours', 'toggle', at)
    }
    await vi.advanceTimersByTimeAsync(5000)
    expect([told, keys.isHeld()]).toEqual([expected, false])
  },
)
