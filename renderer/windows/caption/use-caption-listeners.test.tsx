/*
 * Runs the listener hook against a fake bridge and checks what reaches the caption store. Each
 * test opens with its own answer to the snapshot request, sends deltas as events, and compares one
 * line of text that joins scope, status, final lines and preview.
 */
import { useCaptionStore } from '@renderer/features/live/captions/caption.store'
import { lateAnswer, refuse } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { createEmptyRealtimeSessionContentSnapshot, type RealtimeSessionStatus } from '@shared/live/session-content'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useCaptionListeners } from './use-caption-listeners'

const segment = (text: string) => ({ id: text, text, start: 0, stop: 100 })
/**
 * The version is the number of texts, as if each commit had raised it by one: two texts give
 * version 2, and a commit with version 3 comes next.
 */
const snapshot = (scope: LiveScope, status: RealtimeSessionStatus, texts: string[]) => ({
  ...createEmptyRealtimeSessionContentSnapshot(scope),
  sessionId: `${scope}-1`,
  version: texts.length,
  status,
  segments: texts.map(segment),
})

/** Starts the window and answers the events' sender, and what stands on the screen. */
function open(getSnapshot: (scope: LiveScope) => unknown) {
  // The store outlives a single test, so what the last one left has to go before the hook starts.
  useCaptionStore.getState().actions.clearAuthorityState()
  const bridge = installBridge({ 'realtimeSessionAuthority.getSnapshot': getSnapshot })
  renderHook(useCaptionListeners)
  // Versions made up by the sender start at 10, above the 1 or 2 of the snapshots built here, so
  // they count as newer.
  let latest = 9
  const send = (scope: LiveScope, change: object, version = ++latest) => {
    const delta = { scope, sessionId: `${scope}-1`, version, ...change }
    // The act call applies the updates an event causes before it returns, so shown() can be read
    // right after.
    act(() => bridge.emit(IpcMainSendType.RealtimeSessionContentDelta, delta))
  }
  const shown = () => {
    const { activeSessionScope, sessionStatus, finalLines, previewLine } = useCaptionStore.getState()
    return [activeSessionScope, sessionStatus, ...finalLines.map(({ text }) => text), previewLine].join(' ').trim()
  }
  return { send, shown }
}

test('opened in mid-session it shows what came before, and loses nothing that overtakes the answer', async () => {
  const answer = lateAnswer<object>()
  const { send, shown } = open((scope) =>
    scope === 'app' ? createEmptyRealtimeSessionContentSnapshot('app') : answer.promise,
  )
  // Sent while the microphone's answer is still open. The answer then brings version 2, so this
  // commit must be kept aside and added after it.
  send('microphone', { type: 'commit', segment: segment('third'), translationPending: false }, 3)
  answer.resolve(snapshot('microphone', 'running', ['first', 'second']))
  await expect.poll(shown).toBe('microphone running first second third')
  send('microphone', { type: 'preview', previewText: 'fou' })
  expect(shown()).toBe('microphone running first second third fou')
})

test('of two sessions the livelier one shows, and one that has ended never does', async () => {
  const { send, shown } = open((scope) => snapshot(scope, scope === 'app' ? 'closed' : 'running', [scope]))
  await expect.poll(shown).toBe('microphone running microphone')
  send('app', { type: 'reset', snapshot: snapshot('app', 'running', ['film']) })
  expect(shown()).toBe('microphone running microphone')
  // The captions do not follow the global scope. The app's preview goes to the cache alone and
  // comes to light when the app takes over below.
  for (const scope of ['app', 'global'] as const) send(scope, { type: 'preview', previewText: 'elsewhere' })
  expect(shown()).toBe('microphone running microphone')
  // Paused counts 3 against the app's 5 for running, so the screen changes hands.
  send('microphone', { type: 'status', status: 'paused' })
  expect(shown()).toBe('app running film elsewhere')
  // An error counts 0, so even a paused session wins.
  send('app', { type: 'error', status: 'error', lastError: 'gone' })
  expect(shown()).toBe('microphone paused microphone')
  send('microphone', { type: 'status', status: 'closed' })
  expect(shown()).toBe('idle')
})

test('without an answer the captions begin with the next session', async () => {
  const { send, shown } = open(refuse('busy'))
  send('microphone', { type: 'reset', snapshot: snapshot('microphone', 'running', ['hello']) })
  expect(shown()).toBe('microphone running hello')
})
