/*
 * Checks that the pause button can resume a session while the pause is still pending, and that the
 * second click of a double click doesn't do so by accident.
 */
import { installBridge } from '@renderer/testing/bridge'
import { show } from '@renderer/testing/screen'
import { RunningStatus } from '@shared/types/enums'
import { fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { PageSession } from '../session/page-session'
import { SessionButtons } from './session-buttons'

test('who goes on while the last words before a pause are still written is heard at once, but not after a double click', async () => {
  installBridge()
  // This pause never settles, so a button that waited for it would swallow the last click of the
  // test.
  const session = { pause: () => new Promise(() => {}), resume: vi.fn() } as unknown as PageSession
  const buttons = (status: RunningStatus) => <SessionButtons session={session} status={status} isStopping={false} />
  const { rerender } = await show(buttons(RunningStatus.Running))
  fireEvent.click(screen.getByTestId('live-pause'))
  rerender(buttons(RunningStatus.Paused))
  // A detail of 2 is how the browser marks the second click of a double click.
  fireEvent.click(screen.getByTestId('live-pause'), { detail: 2 })
  expect(session.resume).not.toHaveBeenCalled()
  fireEvent.click(screen.getByTestId('live-pause'))
  expect(session.resume).toHaveBeenCalledOnce()
})
