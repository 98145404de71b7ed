/*
 * Renders the about screen over an installed bridge, presses its buttons, and checks the recorded
 * calls and the toasts. BUILD and the updater store live on between the tests, so their order
 * counts: the first expects no web site, and the second sets one. The last table counts success
 * and error toasts for each way a check can end.
 */
import { useUpdaterStore } from '@renderer/store/updater.store'
import { refuse } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { press, show } from '@renderer/testing/screen'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { BUILD } from '@shared/build-settings'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { SettingAbout } from './setting-about'

vi.mock('@renderer/utils/notification')

test('without a feed or a web site only the version is offered, whose sixth click opens the tools', async () => {
  const bridge = installBridge({ 'updater.isEnabled': () => false })
  await show(<SettingAbout />)
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['1.2.3', "What's new"])
  expect(screen.queryByRole('switch')).toBeNull()
  // Click 6 expects max(0, 6 - 5) = 1 call and click 7 expects 2, so the tools open again on
  // clicks after the sixth.
  for (let click = 1; click <= 7; click++) {
    await press('1.2.3')
    expect(bridge.callsTo('app.openDevTools')).toHaveLength(Math.max(0, click - 5))
  }
})

test('"up to date" is said only when it is true, and a running update is shown instead of checked for', async () => {
  BUILD.websiteUrl = 'https://quillmere.example'
  const bridge = installBridge({ 'updater.isEnabled': () => true })
  await show(<SettingAbout />)
  // The check at the top of each round covers the answer before it: neither a bare false nor a
  // refusal may have led to a success toast by the time true is given.
  for (const answer of [() => false, refuse('offline'), () => true]) {
    expect(sendSuccess).not.toHaveBeenCalled()
    bridge.answers['updater.checkUpdate'] = answer
    await press('Check Update')
  }
  expect(sendSuccess).toHaveBeenCalledWith('updater.messages.upToDate')
  expect(screen.getByText('Latest Version:').nextSibling?.textContent).toBe('1.2.3')

  act(() => useUpdaterStore.setState({ runtimePhase: 'downloading' }))
  await press(/Download/)
  expect(useUpdaterStore.getState().opened).toBe(true)
  expect(bridge.callsTo('updater.checkUpdate')).toHaveLength(3)

  await press('Auto Update', 'switch')
  await press(BUILD.websiteUrl)
  expect(bridge.callsTo('updater.setAutoUpdate').at(-1)).toEqual([false])
  expect(bridge.callsTo('utils.openLink')).toEqual([[BUILD.websiteUrl]])
})

test.each([
  ['a feed without anything newer', IpcMainSendType.UpdaterNotAvailable, () => false, [1, 0]],
  ['a failure that the updater shows itself', IpcMainSendType.UpdaterError, refuse('500'), [0, 0]],
  ["a firewall's refusal", undefined, refuse('EACCES'), [0, 1]],
])('%s gets exactly one answer', async (_case, event, answer, toasts) => {
  // Toast counts and the 'downloading' phase are left over from the test above; that phase would
  // turn the check button into the download one.
  vi.clearAllMocks()
  useUpdaterStore.getState().actions.resetRuntime()
  const bridge = installBridge({ 'updater.isEnabled': () => true })
  // The event goes out before the answer, so the screen must already be listening when it asks.
  bridge.answers['updater.checkUpdate'] = () => {
    if (event) bridge.emit(event)
    return answer()
  }
  await show(<SettingAbout />)
  await press('Check Update')
  expect([sendSuccess, sendError].map((send) => vi.mocked(send).mock.calls.length)).toEqual(toasts)
})
