import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WhisperModel } from '@shared/types/enums'
import type { RecordingRecoverySession } from '@shared/types/recording'
import { afterEach, expect, test, vi } from 'vitest'
import { SessionTexts } from './session-texts'

vi.mock('@platform', () => import('@platform/testing'))

const userData = mkdtempSync(join(tmpdir(), 'qm-texts-'))
afterEach(() => rmSync(userData, { recursive: true }))

test('what the disk refused is written when it has room again, though nobody speaks', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // A file in the place of their folder stands in for a full disk.
  const obstacle = join(userData, 'recovery', 'texts')
  mkdirSync(join(userData, 'recovery'))
  writeFileSync(obstacle, '')
  const tell = vi.fn()
  const texts = new SessionTexts(userData)
  const session = { sessionId: 'a' } as RecordingRecoverySession
  texts.begin(session, { params: { engine: 'whisper-realtime', model: WhisperModel.Tiny } }, tell)
  texts.add('a', { segment: { id: '1', text: 'Hello.', start: 0, stop: 90 } })
  expect(await texts.hasUnwritten()).toBe(true)
  expect(tell).toHaveBeenLastCalledWith(true)

  rmSync(obstacle)
  vi.advanceTimersByTime(60_000)
  const afterKill = () => new SessionTexts(userData).read('a')
  await expect.poll(afterKill).toMatchObject({ segments: [{ text: 'Hello.' }] })
  expect(await texts.hasUnwritten()).toBe(false)
  expect(tell).toHaveBeenLastCalledWith(false)
})
