/*
 * Checks how the stretches of a recording become one file. The first test gives findRepeat letters
 * in place of packet sums; the others make noise files with ffmpeg in the application folder and
 * run joinStretches on them. Those look at which stretches still exist afterwards, and at the
 * length of the result where there is one.
 */
import { closeSync, existsSync, openSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { ManualStop } from '@main/core/manual-stop'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { ffmpeg } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'
import { findRepeat, joinStretches } from './stretches'

vi.mock('@platform', () => import('@platform/testing'))

beforeAll(installFfmpeg)

/** One packet a second. */
const sound = (text: string, from = 0) => Array.from(text, (sum, index) => ({ time: from + index, sum }))

// In the first row "h" is at index 7: 13 packets are left, the last 2 are not compared, and 11
// agree, hence 107. A third damaged packet spoils that, and from index 9 on fewer than 10 could be
// compared. In the last row index 5 fails where silence meets "f", while index 6 compares just the
// 12 silent packets.
test.each([
  ['abcdefghijklmnopqrst', 'hijklmnopqrstuvwxyz', { time: 107, goesOn: true }],
  // Its last packets may be damaged.
  ['abcdefghijklmnopqrXX', 'hijklmnopqrstuvwxyz', { time: 107, goesOn: true }],
  ['abcdefghijklmnopqXXX', 'hijklmnopqrstuvwxyz', undefined],
  ['abcdefghijklmnopqrst', 'cdefghijklmnop', { time: 102, goesOn: false }],
  ['abcdefghijklmnopqrst', 'ABCDEFGHIJKLMNOP', undefined],
  // Silence is alike everywhere, but what follows it is not.
  ['abcde---------------', '------------fghijkl', { time: 106, goesOn: true }],
])('after %s, %s repeats from %j', (earlier, later, repeat) => {
  expect(findRepeat(sound(earlier, 100), sound(later))).toEqual(repeat)
})

test('a stretch whose reading is ended from outside is read once more, and stays when that is ended, too', async () => {
  const file = (name: string) => join(CONFIG.dirs.appDir, name)
  const stretches = [file('long.mp3'), file('short.mp3')]
  for (const [index, stretch] of stretches.entries()) {
    // 4 and 2 seconds, hence the 6 below. Different seeds give different noise, so nothing counts
    // as a repeat.
    await ffmpeg('-f', 'lavfi', '-i', `anoisesrc=d=${4 - 2 * index}:seed=${index}`, stretch)
  }
  const run = vi.spyOn(ffmpegAction, 'execFfmpeg')
  // One for the first reading, one for its repetition. After that the spy calls the real method
  // again.
  run.mockRejectedValueOnce(new ManualStop()).mockRejectedValueOnce(new ManualStop())
  await expect(joinStretches(stretches, file('whole.mp4'))).rejects.toThrow(ManualStop)
  expect(stretches.every(existsSync)).toBe(true)
  run.mockRejectedValueOnce(new ManualStop())
  await joinStretches(stretches, file('whole.mp4'))
  expect(stretches.some(existsSync)).toBe(false)
  expect((await ffmpegAction.getMediaInfo(file('whole.mp4'))).duration).toBeCloseTo(6, 0)
})

test('a recording waits for a stretch that cannot be read just now', async () => {
  const [away, here] = ['away.mp3', 'here.mp3'].map((name) => join(CONFIG.dirs.appDir, name)) as [string, string]
  await ffmpeg('-f', 'lavfi', '-i', 'anoisesrc=d=4', here)
  // Were the missing stretch passed over instead, the other would be joined alone and then
  // deleted.
  await expect(joinStretches([away, here], `${here}.mp4`)).rejects.toThrow('ENOENT')
  expect(existsSync(here)).toBe(true)
})

test('a recording is whole also when its beginning cannot be removed, as on a disk that can only be read by now', async () => {
  const file = (name: string) => join(CONFIG.dirs.appDir, name)
  const [first, next] = [file('first.mp3'), file('next.mp3')]
  // In two formats, so that both are changed for it.
  for (const [seed, path] of [first, next].entries()) {
    await ffmpeg('-f', 'lavfi', '-i', `anoisesrc=d=4:seed=${seed}:r=${48000 - 16000 * seed}`, path)
  }
  const open = openSync(first, 'r')
  onTestFinished(() => closeSync(open))
  // Under this path the file can be read but not removed, and joinStretches has to put up with
  // that.
  await joinStretches([`/proc/${process.pid}/fd/${open}`, next], file('both.mp4'))
  expect([existsSync(first), existsSync(next)]).toEqual([true, false])
  expect((await ffmpegAction.getMediaInfo(file('both.mp4'))).duration).toBeCloseTo(8, 0)
  expect(readdirSync(CONFIG.dirs.appDir).filter((name) => name.startsWith('.partial'))).toEqual([])
})
