/*
 * Checks the keeping of live words against a real folder under the system's temporary one, which
 * is removed when the tests end. The first test has a write refused, then clears the way and looks
 * for the words as a later run would; the second follows the translator through repeated changes.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WhisperModel } from '@shared/types/enums'
import type { RecordingRecoverySession } from '@shared/types/recording'
import { afterAll, expect, test, vi } from 'vitest'
import { SessionTexts } from './session-texts'

vi.mock('@platform', () => import('@platform/testing'))

const userData = mkdtempSync(join(tmpdir(), 'qm-texts-'))
afterAll(() => rmSync(userData, { recursive: true }))

const session = { sessionId: 'a' } as RecordingRecoverySession
const note = { params: { engine: 'whisper-realtime', model: WhisperModel.Tiny } } as const

test('what the disk refused is written when it has room again, though nobody speaks', async () => {
  // Only the timeouts are faked, so the retry waits for the test while the file calls run as
  // usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // A file in the place of their folder stands in for a full disk.
  const obstacle = join(userData, 'recovery', 'texts')
  mkdirSync(join(userData, 'recovery'))
  writeFileSync(obstacle, '')
  const tell = vi.fn()
  const texts = new SessionTexts(userData)
  texts.begin(session, note, tell)
  texts.add('a', { segment: { id: '1', text: 'Hello.', start: 0, stop: 90 } })
  // This offers the words once more and waits for the outcome, so the refusal has been told by the
  // next line.
  expect(await texts.hasUnwritten()).toBe(true)
  expect(tell).toHaveBeenLastCalledWith(true)

  rmSync(obstacle)
  vi.advanceTimersByTime(60_000)
  // A new instance holds nothing in memory and has to read the file.
  const afterKill = () => new SessionTexts(userData).read('a')
  await expect.poll(afterKill).toMatchObject({ segments: [{ text: 'Hello.' }] })
  expect(await texts.hasUnwritten()).toBe(false)
  expect(tell).toHaveBeenLastCalledWith(false)
})

test('a session knows who translated it, unless that has changed on the way', async () => {
  const texts = new SessionTexts(userData)
  texts.begin(session, note)
  const translate = async (targetLang: string) => {
    const translatedBy = { service: 'DeepL', sourceLang: 'auto', targetLang, modelKey: null }
    texts.add('a', { translationMap: { 1: targetLang }, translatedBy })
    return (await texts.read('a'))?.translatedBy?.targetLang
  }
  expect([await translate('de'), await translate('de')]).toEqual(['de', 'de'])
  // The first `es` differs from `de` and sets null; the second differs from null, so it stays
  // null.
  expect([await translate('es'), await translate('es')]).toEqual([undefined, undefined])
})
