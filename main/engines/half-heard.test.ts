/*
 * Checks what a new run takes over from one that was cut off, with a real database and a generated
 * sound. Each call of `open` acts as another start for the same owner: it reads the stored rows,
 * replaces them with what it keeps, and becomes the only one that may add. Every test has its own
 * owner, so their words do not mix.
 */
import { utimesSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperLanguage } from '@shared/types/enums'
import type { WhisperParams } from '@shared/types/whisper'
import { beforeAll, expect, test } from 'vitest'
import { ffmpeg } from '../../tests/support/librivox'
import { transducerParams } from '../../tests/support/ml-engine'
import { installFfmpeg } from '../../tests/support/runtime'
import { forgetHalfHeard, hasGotFurther, openHalfHeard } from './half-heard'
import { buildArgs } from './whisper/run-args'

const sound = join(CONFIG.dirs.appDir, 'talk.wav')
const open = async (params: Parameters<typeof openHalfHeard>[1]['params'], owner = 'run 1') =>
  (await openHalfHeard(owner, { params, source: sound, audioPath: sound }))!
const whisper = (changes?: Partial<WhisperParams>) => ({ ...defaultWhisperParams, ...changes })
/** The last two end within the word that follows. */
const HEARD = [
  { text: 'one', start: 0, stop: 1010 },
  { text: 'two', start: 1010, stop: 1230 },
  { text: 'three', start: 1230, stop: 1500 },
]

beforeAll(async () => {
  await runMigrations()
  installFfmpeg()
  // Twenty seconds, with a pause from 9.4 to 10 s, and none that is clear from there on.
  const voice = "aevalsrc='0.3*sin(2000*t)*(1-between(t,9.4,10))*(1-between(t,12,12.2))':s=16000:d=20"
  await ffmpeg('-f', 'lavfi', '-i', voice, sound)
})

test('a run that was cut off goes on in a pause, after the rows before it and in the language that was found', async () => {
  const first = await open(whisper())
  expect([first.from, first.segments]).toEqual([0, []])
  // The language has to be set before the words are added, because it is stored with each row.
  first.language = 'de'
  for (const segment of HEARD) first.add([segment])
  // The second attempt adds nothing, so the third depends on the shortened row and the language
  // that the second stored when it began.
  for (const attempt of ['second', 'third']) {
    const next = await open(whisper())
    expect(next.segments, attempt).toEqual([{ text: 'one', start: 0, stop: next.from }])
    expect(next.from).toBeCloseTo(970, -1)
    // About 9.7 of 20 s lie behind, a share of 0.485, so half of the rest gives 48.5 + 50 × 0.515
    // = 74.25.
    expect(next.percentOf(50)).toBeCloseTo(74, 0)
    // The range ends at 5 + 10 = 15 s, so from 9.7 s on about 5300 ms remain.
    const args = buildArgs(whisper({ isOffset: true, offsetRange: [5, 10] }), sound, undefined, next).join(' ')
    expect(args).toMatch(/--language auto .*--offset-t 9[67]\d0 --duration 5[23]\d0 .*--language-before de$/)
  }
})

test('another option, or another sound under that name, has it begin anew, and so has its end', async () => {
  const resume = async (params = whisper()) => (await open(params, 'run 2')).segments.length
  const hear = async () => (await open(whisper(), 'run 2')).add(HEARD)
  await hear()
  expect([await resume(whisper({ name: 'Renamed', threads: 7 })), await resume()]).toEqual([1, 1])
  // Opening with French replaces the stored words, so going back to the first options finds
  // nothing either.
  expect([await resume(whisper({ language: WhisperLanguage.French })), await resume()]).toEqual([0, 0])
  await hear()
  utimesSync(sound, 1, 1)
  expect(await resume()).toBe(0)
  const ended = await open(whisper(), 'run 2')
  forgetHalfHeard('run 2')
  // Forgetting the owner also took away this run's right to add, so its late words are ignored.
  ended.add(HEARD)
  expect(await resume()).toBe(0)
})

test('the other engine goes on after the last row, and only who hears something new gets further', async () => {
  const first = await open(transducerParams(), 'watch 1')
  first.add(HEARD)
  // The first row is empty and the words reach 1500, which is less than the step that counts as
  // progress.
  expect(hasGotFurther('watch 1')).toBe(false)
  const next = await open(transducerParams(), 'watch 1')
  expect([next.from, next.segments, next.percentOf(50)]).toEqual([1500, HEARD, 50])
  // Now the first row reaches 1500 and the new words 7600, a gain of 6100.
  next.add([{ text: 'much later', start: 7000, stop: 7600 }])
  expect([hasGotFurther('watch 1'), hasGotFurther('watch 2')]).toEqual([true, false])
})
