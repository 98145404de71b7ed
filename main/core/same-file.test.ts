/*
 * Writes noise as a recording, keeps its marks, lets something happen to the file and checks
 * whether `compare` then calls it the same, changed or another one. All tests use the one file at
 * `path`, and each writes it anew before it reads any marks, so none depends on what the one
 * before left there.
 */
import { appendFileSync, mkdtempSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { noiseOf } from '../../tests/support/noise'
import { compare, type FileMarks, formerContentOf, readMarks } from './same-file'

vi.mock('@platform', () => import('@platform/testing'))

const path = join(mkdtempSync(join(tmpdir(), 'same-file-')), 'REC0.wav')
const BYTES = 400_000
/**
 * Two days before `FIRST_BIRTH` in `recording-home.ts`, so it is no sure date of birth.
 */
const WITHOUT_CLOCK = Date.UTC(1980)

const record = (voice: number) => writeFileSync(path, noiseOf(voice, BYTES))

/** As MP3 files have it. */
const SILENCE = Buffer.from('\xff\xfb\x92\x64\x00\x0f\xf0\x01\x69LAME3.100UUUUUUUUUUUUUUUUUUUUUUUUUUU', 'latin1')
/**
 * The middle 200,000 of the 400,000 bytes are the same for each voice, so only the outer quarters
 * can tell two recordings apart.
 */
const recordPause = (voice: number) =>
  writeFileSync(
    path,
    Buffer.concat([noiseOf(voice, BYTES / 4), Buffer.alloc(BYTES / 2, SILENCE), noiseOf(voice, BYTES / 4)]),
  )

const goOn = () => appendFileSync(path, 'and more')
/**
 * Overwrites the first bytes in place; the length and all the sound behind them stay.
 */
function rewriteHeader(): void {
  const sound = readFileSync(path)
  sound.write('RIFF, and how long the sound is at last')
  writeFileSync(path, sound)
}
const touch = () => utimesSync(path, 1e9, 1e9)
/** As programs do that write the file anew. */
function giveTitle(): void {
  // The title moves the sound 18 bytes further back, and must wait until the old file has been
  // read and removed.
  const sound = readFileSync(path)
  rmSync(path)
  writeFileSync(path, Buffer.concat([Buffer.from('A title of its own'), sound]))
}

const former = async () => ({ content: await formerContentOf(path, BYTES) })
const unread = { content: '' }
const unclocked = { madeAt: WITHOUT_CLOCK }

// A row holds words for the test's name, the expected answer, what happens to the file, and what
// replaces fields of the marks from before. `former` is a function because it reads the file,
// which the test has yet to write.
test.each<[string, string, () => unknown, (() => Promise<Partial<FileMarks>>) | Partial<FileMarks>]>([
  ['with another date', 'same', touch, {}],
  ['that its recorder has gone on with', 'changed', goOn, unclocked],
  ['whose header tells of more sound now', 'changed', () => [goOn(), rewriteHeader()], unclocked],
  ['that a longer one has taken the place of', 'other', () => [record(2), goOn()], unclocked],
  ['of another card', 'other', () => record(2), unclocked],
  ['that an earlier version has read', 'same', touch, former],
  ['of another card than an earlier version has read', 'other', () => record(2), former],
  ['with another title', 'changed', giveTitle, {}],
  ['with a shorter title', 'changed', () => writeFileSync(path, readFileSync(path).subarray(9)), {}],
  [
    'with a shorter title, in another folder',
    'changed',
    () => writeFileSync(path, readFileSync(path).subarray(9)),
    { home: 'that of before' },
  ],
  ['with cover art', 'changed', () => writeFileSync(path, Buffer.concat([noiseOf(3, 3e6), readFileSync(path)])), {}],
  ['that nobody has read, and that has another date', 'changed', touch, unread],
  ['that nobody has read, and that has grown', 'changed', goOn, unread],
])('a recording %s is %s', async (_what, likeness, happen, kept) => {
  record(1)
  const marks = { ...(await readMarks(path))!, ...(typeof kept === 'function' ? await kept() : kept) }
  happen()
  const { content, ...file } = (await readMarks(path))!
  // Those of both cards, where recorders have no clock.
  const dates = marks.madeAt === WITHOUT_CLOCK ? { madeAt: WITHOUT_CLOCK, changedAt: marks.changedAt } : {}
  // `content` is left out here, so `compare` has to do without the new one being handed over.
  expect(await compare({ path, ...file, ...dates }, marks)).toBe(likeness)
  if (likeness !== 'changed') expect(await compare({ path, ...file, ...dates, content }, marks)).toBe(likeness)
})

test('a long pause in the middle makes no other recording the same', async () => {
  recordPause(1)
  const marks = (await readMarks(path))!
  recordPause(2)
  expect(await compare({ path, ...(await readMarks(path))! }, marks)).toBe('other')
})

// Samples 0 and 1 both take byte 0 of the noise, samples 2 and 3 byte 1, and so on: 200,000
// samples of two bytes use its first 100,000 bytes.
test('a soft recording in stereo is known with another title', async () => {
  const voice = noiseOf(1, BYTES)
  // Both sides are alike, and the upper half of each sample is nothing but its sign.
  const samples = Int16Array.from({ length: BYTES / 2 }, (_, index) => voice.readInt8(index >> 1))
  writeFileSync(path, Buffer.from(samples.buffer))
  const marks = (await readMarks(path))!
  giveTitle()
  expect(await compare({ path, ...(await readMarks(path))! }, marks)).toBe('changed')
})

test('a file that was overwritten and given its old date back is another one, also for whoever has not read it again', async () => {
  record(1)
  const marks = (await readMarks(path))!
  // `utimesSync` can give `mtime` back but sets `ctime` to the present, so the loop below can wait
  // until `ctime` has moved.
  const { atime, mtime, ctimeMs } = statSync(path)
  record(2)
  // The system's clock of files stands still for some milliseconds at a time.
  do utimesSync(path, atime, mtime)
  while (statSync(path).ctimeMs === ctimeMs)
  const { content, ...file } = (await readMarks(path))!
  for (const read of [{ content }, {}]) expect(await compare({ path, ...file, ...read }, marks)).toBe('other')
})
