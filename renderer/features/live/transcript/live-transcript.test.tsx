/*
 * Checks what the live transcript tells the user around a session: the hint on how to begin, and
 * the notice of a problem. Both tests replace the bridge to the main process, take the store's
 * default data and change only runningInfo. The second also sends messages through the bridge, as
 * the main process would during a session.
 */
import '@renderer/testing/texts'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { installBridge } from '@renderer/testing/bridge'
import { I18nKey } from '@shared/i18n/keys'
import { createEmptyRealtimeSessionContentSnapshot } from '@shared/live/session-content'
import { RunningStatus } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { LiveTranscript } from './live-transcript'

// The hint belongs only to the first case. A pause is still a session, and in the third case
// isStopping outweighs the status Closed.
test.each([
  ['before a session', { status: RunningStatus.Closed }, true],
  ['in a pause before the first line', { status: RunningStatus.Paused }, false],
  ['while the last words are awaited', { status: RunningStatus.Closed, isStopping: true }, false],
])('%s, whether the user is told how to begin', async (_when, info, isTold) => {
  installBridge({
    'realtimeSessionAuthority.getSnapshot': () => createEmptyRealtimeSessionContentSnapshot('microphone'),
  })
  const { actions, ...data } = useRealtimeMicrophoneStore.getState()
  const runningInfo = { ...data.runningInfo, ...info }
  render(
    <LiveTranscript scope="microphone" label="stream.title" data={{ ...data, runningInfo }} actions={actions}>
      Press Start
    </LiveTranscript>,
  )
  // Lets the snapshot's promise settle inside `act`, so the expectations see the state after it
  // has arrived.
  await act(async () => {})
  expect(screen.queryByText('Press Start') !== null).toBe(isTold)
})

test('what is wrong stands there until it is mended', async () => {
  // The session id 'a' and the scope are repeated in each message below, so that it belongs to the
  // running session.
  const content = { ...createEmptyRealtimeSessionContentSnapshot('microphone'), sessionId: 'a', status: 'running' }
  const bridge = installBridge({ 'realtimeSessionAuthority.getSnapshot': () => content })
  const { actions, ...data } = useRealtimeMicrophoneStore.getState()
  const runningInfo = { ...data.runningInfo, status: RunningStatus.Running }
  render(<LiveTranscript scope="microphone" label="stream.title" data={{ ...data, runningInfo }} actions={actions} />)
  await act(async () => {})
  // The version rises with each message, 1 and then 2. Leaving out the notice means that the
  // problem is over.
  const tell = (version: number, notice?: string) =>
    act(() =>
      bridge.emit(IpcMainSendType.RealtimeSessionContentDelta, {
        type: 'notice',
        scope: 'microphone',
        sessionId: 'a',
        version,
        notice,
      }),
    )
  await tell(1, I18nKey.backend.errors.liveTextUnwritten)
  expect(screen.getByRole('status').textContent).toMatch(/The disk is full/)
  await tell(2)
  // The element must still exist, as getByRole throws without one; only its text is gone.
  expect(screen.getByRole('status').textContent).toBe('')
})
