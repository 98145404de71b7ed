/*
 * Mounts the projection hook on a fake bridge and checks which receiver callbacks fire and what
 * the hook returns. Each test supplies the answer to the snapshot request, at once or late, and
 * then emits deltas by hand. Version and session id decide whether a delta counts, so the numbers
 * in the tests are chosen to fall just at, below or above what is already known.
 */
import { lateAnswer } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import {
  createEmptyRealtimeSessionContentSnapshot,
  type RealtimeSessionContentDelta,
  type RealtimeSessionContentSnapshot,
} from '@shared/live/session-content'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useRealtimeSessionProjection } from './use-session-projection'

const empty = createEmptyRealtimeSessionContentSnapshot('microphone')
/**
 * Version 5 is the baseline: for session 'a', a delta at 5 is already contained in this snapshot,
 * and one at 6 is new.
 */
const live = { ...empty, sessionId: 'a', version: 5, status: 'running' as const, previewText: 'hel' }

async function follow(answer: RealtimeSessionContentSnapshot | Promise<RealtimeSessionContentSnapshot>) {
  const bridge = installBridge({ 'realtimeSessionAuthority.getSnapshot': () => answer })
  const receiver = {
    setContentSnapshot: vi.fn(),
    appendSegments: vi.fn(),
    addTranslations: vi.fn(),
    setPendingTranslationIds: vi.fn(),
    onPolicyChange: vi.fn(),
  }
  const { result } = renderHook(() => useRealtimeSessionProjection({ scope: 'microphone', ...receiver }))
  const send = (change: object) => {
    // `change` is spread last, so a test can replace the scope or session id and send a delta that
    // is meant for someone else.
    const delta = { scope: 'microphone', sessionId: 'a', ...change } as RealtimeSessionContentDelta
    act(() => bridge.emit(IpcMainSendType.RealtimeSessionContentDelta, delta))
  }
  // Lets an answer that is already there reach the hook before the test goes on. A late answer is
  // still pending after this.
  await act(async () => {})
  return { receiver, result, send }
}

test.each([
  ['nothing was ever live', empty],
  ['the last session has ended', { ...live, status: 'closed' as const }],
])('a window keeps its own content and settings when %s', async (_case, answer) => {
  const { receiver, send } = await follow(answer)
  expect(receiver.setContentSnapshot).not.toHaveBeenCalled()
  expect(receiver.onPolicyChange).not.toHaveBeenCalled()
  // Version 1 is lower than the 5 of the ended session, yet it must be taken, because it opens
  // another session.
  send({ type: 'reset', version: 1, snapshot: { ...live, sessionId: 'b', version: 1 } })
  expect(receiver.setContentSnapshot).toHaveBeenCalledOnce()
})

test('a window that opens in mid-session takes what there is, and then each change once', async () => {
  const { receiver, result, send } = await follow({ ...live, pendingTranslationIds: ['0'] })
  expect(receiver.setContentSnapshot).toHaveBeenCalledWith(expect.objectContaining({ sessionId: 'a' }))
  expect(result.current.latestTranscribe).toBe('hel')

  const segment = { id: '1', text: 'Hello.', start: 0, stop: 80 }
  send({ type: 'commit', version: 8, segment, translationPending: true })
  // The append names just the new segment's key, while the separate pending list holds the older
  // '0' as well.
  expect(receiver.appendSegments.mock.calls).toEqual([[[segment], { pendingTranslationIds: ['1'] }]])
  expect(receiver.setPendingTranslationIds).toHaveBeenLastCalledWith(['0', '1'])
  expect(result.current.latestTranscribe).toBe('')

  // None of the next four deltas may have an effect: a repeated version, another scope, another
  // session, and a reset to a version already reached.
  send({ type: 'commit', version: 8, segment, translationPending: true })
  send({ type: 'preview', version: 9, scope: 'app', previewText: 'elsewhere' })
  send({ type: 'preview', version: 9, sessionId: 'b', previewText: 'of another session' })
  send({ type: 'reset', version: 8, snapshot: { ...live, version: 8 } })
  expect(receiver.appendSegments).toHaveBeenCalledOnce()
  expect(receiver.setContentSnapshot).toHaveBeenCalledOnce()
  expect(result.current.latestTranscribe).toBe('')

  // Version 9 still counts here, which shows that the two foreign deltas with that number did not
  // move the version on.
  send({ type: 'translations', version: 9, translationMap: { 1: 'Hallo.' } })
  expect(receiver.setPendingTranslationIds).toHaveBeenLastCalledWith(['0'])
  send({ type: 'policy', version: 10, translationEnabled: false, activeTranslationConfigKey: null })
  expect(receiver.setPendingTranslationIds).toHaveBeenLastCalledWith([])
})

test('what overtakes the first answer is neither lost nor told twice', async () => {
  const answer = lateAnswer<RealtimeSessionContentSnapshot>()
  const { receiver, result, send } = await follow(answer.promise)
  const lines = ['known', 'missed'].map((text) => ({ id: text, text, start: 0, stop: 80 }))
  for (const [index, segment] of lines.entries()) {
    send({ type: 'commit', version: 5 + index, segment, translationPending: false })
  }
  send({ type: 'status', version: 7, status: 'stopping' })
  // The snapshot has version 5 and holds 'known', so the early commit at 5 is dropped, while the
  // commit at 6 and the status at 7 are told after it.
  await act(async () => answer.resolve({ ...live, segments: lines.slice(0, 1) }))
  expect(receiver.setContentSnapshot).toHaveBeenCalledOnce()
  expect(receiver.appendSegments.mock.calls).toEqual([[[lines[1]]]])
  expect(result.current).toMatchObject({ latestTranscribe: '', sessionStatus: 'stopping' })
})
