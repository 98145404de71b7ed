/*
 * Runs the translation control together with the policy hook against a bridge double, and checks
 * what reaches the main process and what the user sees. `Screen` plays the owner that holds
 * `enabled`. The first test follows the policies sent through a retry, changes of settings and a
 * remount. The others compare configuration keys and feed outcomes in through the bridge, as the
 * main process would.
 */
import '@renderer/testing/texts'
import { useTranslationStore } from '@renderer/store/translation.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { TranslateService } from '@shared/translation/services'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, render, screen, waitFor } from '@testing-library/react'
import user from '@testing-library/user-event'
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { RealtimeTranslation } from './realtime-translation'
import { buildRealtimeTranslationConfigKey, useRealtimeSessionAuthorityController } from './translation-policy'

vi.mock('@renderer/utils/notification')

const POLICY = 'realtimeSessionAuthority.updateTranslationPolicy'
let bridge: BridgeDouble

// Puts back the mocks, the store and the bridge. The map of policies last sent lives in the policy
// module and is not reset, so a test that mounts `Screen` depends on what was sent for 'app'
// before it.
beforeEach(() => {
  vi.resetAllMocks()
  useTranslationStore.setState(useTranslationStore.getInitialState())
  bridge = installBridge({
    [POLICY]: () => {},
    'realtimeTranslation.notifyStateChanged': () => {},
    'translator.getServiceKeyFingerprint': () => '',
  })
})

function Screen() {
  const [enabled, setEnabled] = useState(false)
  useRealtimeSessionAuthorityController({ scope: 'app', enabled })
  return <RealtimeTranslation scope="app" enabled={enabled} onEnabledChange={setEnabled} />
}
const press = (name: string) => user.click(screen.getByRole('button', { name }))
/**
 * Reduces each call to the three values compared below, leaving out the long configuration key.
 */
const policies = () =>
  bridge.callsTo(POLICY).map(([policy]) => {
    const { enabled, config } = policy as { enabled: boolean; config: { service: string; targetLang: string } }
    return [enabled, config.service, config.targetLang]
  })
const configKey = () => buildRealtimeTranslationConfigKey(useTranslationStore.getState())

test('a policy that was not answered is sent again, and only what the service uses makes a new one', async () => {
  // The first answer compares 1 > 0 and throws; the second compares 0 > 0 and succeeds. So just
  // one call is lost.
  let failures = 1
  bridge.answers[POLICY] = () => {
    if (failures-- > 0) throw new Error('lost')
  }
  const { unmount } = render(<Screen />)
  // The second call is the retry, which comes after a pause.
  await waitFor(() => expect(policies()).toHaveLength(2))
  await press('Translation is off')
  await press('Translate as it is spoken')
  // Google is the chosen service, so neither field enters the configuration. The key stays the
  // same and nothing is sent, whereas the new `targetLang` on the next line sends a policy with
  // 'de'.
  act(() => useTranslationStore.setState({ yandexFolderId: 'folder', azureTranslatorRegion: 'westeurope' }))
  act(() => useTranslationStore.setState({ targetLang: 'de' }))
  await press('Translation is on')
  await press('Stop translating')
  // The new `Screen` starts with `enabled` false, which equals the last policy sent. The map
  // outlives the component, so no sixth call follows.
  unmount()
  render(<Screen />)
  expect(policies()).toEqual([
    [false, 'Google', 'en'],
    [false, 'Google', 'en'],
    [true, 'Google', 'en'],
    [true, 'Google', 'de'],
    [false, 'Google', 'de'],
  ])
  expect(bridge.callsTo('realtimeTranslation.notifyStateChanged')).toEqual([
    [{ scope: 'realtime-app', enabled: true }],
    [{ scope: 'realtime-app', enabled: false }],
  ])
})

// The fingerprint is not part of the configuration snapshot, so it is `secret` alone that makes
// the two keys differ.
test('another key of the same service is another configuration', () => {
  useTranslationStore.setState({ translateService: TranslateService.DeepL, keyFingerprints: { DeepL: 'a' } })
  const before = configKey()
  useTranslationStore.setState({ keyFingerprints: { DeepL: 'b' } })
  expect(configKey()).not.toBe(before)
})

test('a failure of the current settings is marked, and reported once until they change', async () => {
  render(<RealtimeTranslation isRenderContent scope="app" enabled onEnabledChange={() => {}} />)
  // Reads the configuration key at the time of each call, so a failure belongs to the current
  // settings unless `more` overrides it.
  const fail = (more: object = {}) =>
    act(() =>
      bridge.emit(IpcMainSendType.RealtimeTranslationError, {
        ...{
          scope: 'realtime-app',
          configKey: configKey(),
          items: [],
          errorMessage: 'translation.errors.quotaExceeded',
        },
        ...more,
      }),
    )
  fail({ scope: 'global-realtime' })
  fail({ configKey: 'of earlier settings' })
  expect(screen.queryByRole('alert')).toBeNull()
  // Without a fingerprint of its own the failure is known by its message and details, which are
  // equal both times. The second one keeps the mark but sends no notification.
  fail()
  fail()
  expect(screen.getByRole('alert').textContent).toContain('Translate failed')
  expect(sendError).toHaveBeenCalledOnce()

  // This result carries no `configKey` and so counts as current. It clears the mark but not the
  // memory of what was reported; the change of language below does that.
  act(() => bridge.emit(IpcMainSendType.RealtimeTranslationResult, { scope: 'realtime-app', items: [], failedIds: [] }))
  expect(screen.queryByRole('alert')).toBeNull()
  act(() => useTranslationStore.setState({ targetLang: 'fr' }))
  fail()
  expect(sendError).toHaveBeenCalledTimes(2)
})
