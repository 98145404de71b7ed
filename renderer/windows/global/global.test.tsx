/*
 * Tests the global live window in three parts: the page with a session already under way, the font
 * size, and the guard that puts an error in place of the page. The page test gets its session from
 * a fake bridge, which also records the commands sent back, and it switches translation on
 * directly in the global store.
 */
import '@renderer/testing/texts'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { installBridge } from '@renderer/testing/bridge'
import {
  createEmptyRealtimeSessionContentSnapshot,
  type RealtimeSessionContentSnapshot,
} from '@shared/live/session-content'
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { GlobalRealtimePage } from './page'
import { attachRuntimeErrorGuards } from './runtime-errors'
import { getGlobalRealtimeAutoFontSize } from './text-size'

const segment = (id: string) => ({ id, text: `said ${id}`, start: 0, stop: 1 })
/**
 * The three segments stand for three cases: '1' has a translation, '2' has an empty one and '3' is
 * still waiting for its own.
 */
const session: RealtimeSessionContentSnapshot = {
  ...createEmptyRealtimeSessionContentSnapshot('global'),
  sessionId: 'a',
  version: 4,
  status: 'paused',
  segments: [segment('1'), segment('2'), segment('3')],
  translationMap: { 1: 'gesagt', 2: '' },
  pendingTranslationIds: ['3'],
}

test('a window that opens in mid-session shows what was said, with its translations, and can resume it', async () => {
  const bridge = installBridge({
    'realtimeSessionAuthority.getSnapshot': () => session,
    'realtimeSessionControl.dispatchCommand': () => undefined,
  })
  // Fills in for a test DOM without a ResizeObserver, and leaves an existing one in place. It
  // reports no sizes.
  globalThis.ResizeObserver ??= class {
    observe() {}
    unobserve() {}
    disconnect() {}
  }
  useGlobalRealtimeStore.getState().actions.setUI({ isEnableTranslation: true })
  render(<GlobalRealtimePage />)
  await screen.findByText('gesagt')
  const lines = screen.getAllByRole('listitem').map((line) => [...line.children].map(({ textContent }) => textContent))
  expect(lines).toEqual([['said 1', 'gesagt'], ['said 2'], ['said 3']])
  // The icon is the loading sign. Segment '2' must not have one, since its empty translation
  // counts as an answer.
  expect(screen.getAllByRole('listitem').map((line) => line.querySelector('svg') !== null)).toEqual([
    false,
    false,
    true,
  ])
  // The snapshot is paused, so the page offers to resume.
  await userEvent.click(screen.getByRole('button', { name: 'Resume' }))
  expect(bridge.callsTo('realtimeSessionControl.dispatchCommand')).toEqual([[{ scope: 'global', command: 'resume' }]])
})

test('the text grows with the window', () => {
  // The last argument is 14 for all three, so the differences come from the window size alone.
  const sizes = [
    [600, 200],
    [1600, 600],
    [300, 100],
  ].map(([width = 0, height = 0]) => getGlobalRealtimeAutoFontSize({ width, height }, 14))
  expect(sizes).toEqual([16, 30, 15])
})

test('only an error that means something takes the place of the text', () => {
  installBridge()
  const root = document.createElement('div')
  root.textContent = 'what was said'
  attachRuntimeErrorGuards(root)
  const fail = (message: string) => window.dispatchEvent(new ErrorEvent('error', { message, cancelable: true }))
  // Browsers raise this notice when resize notifications are put off to a later frame, so the text
  // must stay.
  fail('ResizeObserver loop completed with undelivered notifications.')
  expect(root.textContent).toBe('what was said')
  fail('no more text')
  // Checks only that the message is contained, so the guard may put other words around it.
  expect(root.textContent).toContain('no more text')
})
