import '@renderer/testing/texts'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { installBridge } from '@renderer/testing/bridge'
import { createEmptyRealtimeSessionContentSnapshot } from '@shared/live/session-content'
import { RunningStatus } from '@shared/types/enums'
import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { LiveTranscript } from './live-transcript'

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
  await act(async () => {})
  expect(screen.queryByText('Press Start') !== null).toBe(isTold)
})
