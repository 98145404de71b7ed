/*
 * Plays main-process events and button clicks into the updater dialog and the release notes, then
 * checks the visible text, the recorded bridge calls and the stores. Every test gets a new bridge
 * double from beforeEach and may add or replace its answers while it runs. The stores are shared
 * by the whole module and outlive a test, so the runtime part of the updater store is reset and
 * the other fields are set where a test relies on them.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { initConfig } from '@renderer/config/config'
import { useConfigStore } from '@renderer/store/config.store'
import { useUpdaterStore } from '@renderer/store/updater.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { Language } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, render, renderHook, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { AppUpdater } from './app-updater'
import type { Changelog } from './changelog'
import { useWhatsNew } from './use-whats-new'
import { WhatsNewModal } from './whats-new-modal'

const { UpdaterAvailable, UpdaterDownloadProgress, UpdaterDownloadFinish, UpdaterError } = IpcMainSendType
/**
 * Called anew in each expectation, so that it sees the state after the latest event and not an
 * earlier snapshot.
 */
const state = useUpdaterStore.getState
let bridge: BridgeDouble

/**
 * The async callback makes act wait, so that the state updates and effects an event sets off are
 * done before the next line.
 */
const emit = (channel: IpcMainSendType, payload?: unknown) => act(async () => bridge.emit(channel, payload))
/**
 * Only the percentage varies. The byte counts stay at 1024 of 4096, whatever percentage goes with
 * them.
 */
const progress = (percent: number) => emit(UpdaterDownloadProgress, { percent, transferred: 1024, total: 4096 })
/**
 * Waits for the button, which may be drawn only after an event has been handled.
 */
const click = async (name: string) => userEvent.click(await screen.findByRole('button', { name }))

/**
 * The choice is stored before the rendering, so that it already holds when the first event
 * arrives. The notification provider is drawn too, because some tests look for its messages as
 * text on the screen.
 */
function showUpdater(autoUpdate: boolean) {
  useUpdaterStore.setState({ autoUpdate })
  render(
    <AlertDialogProvider>
      <NotificationProvider />
      <AppUpdater />
    </AlertDialogProvider>,
  )
}

beforeEach(async () => {
  // The false from quitAndInstall plays the refused quit of the second test. The answer for
  // file.readText is added only halfway through the last test.
  bridge = installBridge({
    'updater.downloadUpdate': () => {},
    'updater.installNextTime': () => {},
    'updater.quitAndInstall': () => false,
    'file.join': (...parts: string[]) => parts.join('/'),
    'welcome.markSeen': () => {},
  })
  await initConfig()
  state().actions.resetRuntime()
})

test('an automatic download shows its progress, goes on in the background and can wait for the next quit', async () => {
  showUpdater(true)
  await emit(UpdaterAvailable, { version: '2.0.0' })
  await progress(25.04)
  // 25.04 percent is shown as 25%, and 1024 of 4096 bytes as 1.0 KiB/4.0 KiB.
  expect((await screen.findByRole('dialog')).textContent).toMatch(/1\.0 KiB\/4\.0 KiB.*25%/)
  // toEqual allows no further keys, so the phase, the progress and the open flag must stay out of
  // the persisted state.
  expect(JSON.parse(localStorage.getItem('updater-storage')!).state).toEqual({
    autoUpdate: true,
    latestVersion: '2.0.0',
  })

  await click('Close')
  await screen.findByText('The update goes on in the background.')
  // 99.96 already counts as downloaded: the phase moves on before the finish event comes, and the
  // closed dialog stays closed.
  await progress(99.96)
  expect(state()).toMatchObject({ opened: false, runtimePhase: 'postProcessing' })

  await emit(UpdaterDownloadFinish, { version: '2.0.0' })
  await click('Install when I quit')
  expect([bridge.callsTo('updater.installNextTime').length, state().runtimePhase]).toEqual([1, 'idle'])
})

test('otherwise the user is asked first; a refused quit and an error both end the update', async () => {
  showUpdater(false)
  await emit(UpdaterAvailable, { version: '2.0.0' })
  // With automatic updates off, the announcement alone must not start a download. The count rises
  // to one only after the click.
  expect(bridge.callsTo('updater.downloadUpdate')).toHaveLength(0)
  await click('Download')
  expect(bridge.callsTo('updater.downloadUpdate')).toHaveLength(1)

  await emit(UpdaterDownloadFinish, { version: '2.0.0' })
  await click('Restart and install')
  expect(bridge.callsTo('updater.quitAndInstall')).toHaveLength(1)
  expect(state()).toMatchObject({ opened: false, runtimePhase: 'idle' })

  // Progress comes first, so that the error arrives in the middle of a download.
  await progress(10)
  await emit(UpdaterError)
  await screen.findByText(/Check the update failed/)
  expect(state()).toMatchObject({ opened: false, runtimePhase: 'idle' })
})

// The columns are the rule, the last seen version, mayOpen and the outcome. Only 1.0.0 is reported
// as updated, so the third row differs from the second in the permission alone.
test.each([
  ['a first run only notes its version, for the first update to find', undefined, true, { marks: 1, opens: false }],
  ['an update opens the notes', '1.0.0', true, { marks: 0, opens: true }],
  ['a missing permission holds them back', '1.0.0', false, { marks: 0, opens: false }],
  ['the same version shows nothing', '1.2.3', true, { marks: 0, opens: false }],
])('%s', async (_rule, lastSeenVersion, mayOpen, expected) => {
  useWindowsStore.setState({ whatsNewModal: false })
  bridge.answers['welcome.getStatus'] = () => ({ lastSeenVersion, updated: lastSeenVersion === '1.0.0' })
  await act(async () => renderHook(() => useWhatsNew({ mayOpen })))
  const marks = bridge.callsTo('welcome.markSeen').length
  expect({ marks, opens: useWindowsStore.getState().whatsNewModal }).toEqual(expected)
})

test('the notes are those of the running version, in the language of the moment, and are read again after a failure', async () => {
  const modal = (open: boolean) => <WhatsNewModal open={open} />
  const { rerender } = render(modal(true))
  await screen.findByText('There are no notes for this version.')

  // The entry of the running version stands second, so code that simply took the first one would
  // show "Later" and fail here.
  const changelog: Changelog = {
    versions: [
      { version: '2.0.0', i18n: { en: { highlights: ['Later'] } } },
      { version: '1.2.3', i18n: { en: { fixes: ['Mended'] }, de: { fixes: ['Behoben'] } } },
    ],
  }
  bridge.answers['file.readText'] = () => JSON.stringify(changelog)
  // The modal loads again only when `open` changes, hence the closing and reopening. Closing
  // through the prop does not count as having seen the notes.
  rerender(modal(false))
  rerender(modal(true))
  await screen.findByText('Mended')
  act(() => useConfigStore.setState({ language: Language.German }))
  await screen.findByText('Behoben')

  await click('Close')
  // Two reads are the failed one and the good one, so the change of language caused none. The
  // single mark comes from the click on Close.
  expect([bridge.callsTo('file.readText').length, bridge.callsTo('welcome.markSeen').length]).toEqual([2, 1])
})
