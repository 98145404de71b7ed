/*
 * Checks where a file chooser opens, what it lists and how it judges a choice, on real files in a
 * scratch folder. `stat` is replaced only where a disk has to hang, and fake timers then run past
 * the deadline of the code under test.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { judge, listFolder, startingPoint } from './file-chooser'

// Keeps the real functions at work, but lets a test count their calls or replace a single answer.
vi.mock('node:fs/promises', { spy: true })

const folder = join(process.env.QM_APP_USER_DATA_DIR!, 'files')
const at = (name: string) => join(folder, name)
mkdirSync(at('talks'), { recursive: true })
// The names test one rule each: 9 before 10, an ending in capitals, a file that the filter drops
// and a hidden one.
for (const name of ['10.wav', '9.WAV', 'notes.txt', '.hidden.wav']) writeFileSync(at(name), '')

test('lists folders first, then the files that pass the filter, in natural order', async () => {
  const { entries } = await listFolder(folder, 'file', { name: 'Sound', extensions: ['wav'] })
  expect(entries.map(({ name }) => name)).toEqual(['talks', '9.WAV', '10.wav'])
})

// The columns are the default path, the last folder, the folder expected and the name expected. In
// the last row the folder is missing, but the name survives the move to another one.
test.each([
  [undefined, at('talks'), at('talks'), ''],
  ['new.srt', at('talks'), at('talks'), 'new.srt'],
  [at('notes.txt'), at('talks'), folder, 'notes.txt'],
  [undefined, at('unplugged'), homedir(), ''],
  [at('unplugged/new.srt'), at('talks'), at('talks'), 'new.srt'],
])('for %s, having last been in %s, it opens in %s', async (defaultPath, lastFolder, opened, name) => {
  expect(await startingPoint(defaultPath, lastFolder)).toEqual({ folder: opened, name })
})

test('after a double click, both open in the same folder', async () => {
  const openings = [startingPoint(at('talks')), startingPoint(at('talks'))]
  expect(await Promise.all(openings)).toEqual(Array(2).fill({ folder: at('talks'), name: '' }))
})

test('it opens although the disk of the last folder hangs, and asks that only once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const ask = vi.mocked(stat).mockReturnValueOnce(new Promise(() => {}))
  const opening = startingPoint(undefined, '/mnt/away')
  await vi.advanceTimersByTimeAsync(60_000)
  // The second call finds the first question still unanswered, and takes over its result without
  // calling `stat` again.
  expect([await opening, await startingPoint(undefined, '/mnt/away')]).toEqual(
    Array(2).fill({ folder: homedir(), name: '' }),
  )
  expect(ask.mock.calls.filter(([path]) => path === '/mnt/away')).toHaveLength(1)
})

test('nor does the disk of the folder that it is asked to show keep it from opening', async () => {
  vi.useFakeTimers()
  const ask = vi.mocked(stat).mockReturnValue(new Promise(() => {}))
  // Without the reset, the tests of `judge` below would wait for the hanging `stat` as well.
  onTestFinished(() => void [vi.useRealTimers(), ask.mockReset()])
  // Forgets the calls of earlier tests, which the count at the end would include.
  ask.mockClear()
  const opening = startingPoint('/mnt/gone/talks', '/mnt/gone')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await opening).toMatchObject({ folder: homedir() })
  // Each question to that disk keeps a thread.
  expect(ask).toHaveBeenCalledOnce()
})

// A folder selected along with files is dropped from the choice, whereas one selected alone is
// entered.
test.each([
  ['file', ['talks'], false, { type: 'enter', folder: at('talks') }],
  ['file', ['talks', '10.wav'], false, { type: 'chosen', paths: [at('10.wav')] }],
  ['file', ['none.wav'], false, { type: 'refused', reason: 'notFound' }],
  ['folder', ['10.wav'], false, { type: 'refused', reason: 'notFound' }],
  ['save', ['none/new.txt'], false, { type: 'refused', reason: 'notFound' }],
  ['save', ['notes.txt'], false, { type: 'refused', reason: 'replaceQuestion' }],
  ['save', ['notes.txt'], true, { type: 'chosen', paths: [at('notes.txt')] }],
] as const)('choosing a %s with %o (may replace: %s)', async (mode, names, mayReplace, verdict) => {
  expect(await judge(mode, names.map(at), mayReplace)).toEqual(verdict)
})
