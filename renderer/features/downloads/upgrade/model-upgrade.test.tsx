/*
 * Runs the upgrade hook against a bridge double, without rendering the dialog. The tests watch two
 * things together: whether the dialog is shown, and whether the stored flag will cause another
 * check.
 */
import { useConfigStore } from '@renderer/store/config.store'
import { refuse } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useModelUpgradeCheck } from './use-model-upgrade-check'

vi.mock('@renderer/utils/notification')

const willAskAgain = () => useConfigStore.getState().isFirstTimeOpenV2

/**
 * Sets the flag first, because with a cleared flag the hook would skip the question and the answer
 * would not be used.
 */
async function check(answer: () => unknown) {
  useConfigStore.setState({ isFirstTimeOpenV2: true })
  const bridge = installBridge({ 'file.checkLegacyNCNNModels': answer })
  const { result } = renderHook(useModelUpgradeCheck)
  await act(result.current.checkForUpgrade)
  return { bridge, result }
}

test.each([
  ['a clean folder is never checked again', () => false, false],
  ['an unreadable folder is checked again', refuse('EACCES'), true],
])('%s', async (_rule, answer, again) => {
  // Neither row shows the dialog. They differ in the flag: an answer of false clears it, an error
  // leaves it set.
  const { result } = await check(answer)
  expect([result.current.showUpgradeModal, willAskAgain()]).toEqual([false, again])
})

test('the dialog stays until the old models are gone', async () => {
  const { bridge, result } = await check(() => true)
  // The first cleanup fails, so dialog and flag both stay and the same button can be tried again.
  bridge.answers['file.cleanupLegacyModels'] = refuse('EACCES')
  await act(result.current.handleUpgradeConfirm)
  expect([result.current.showUpgradeModal, willAskAgain()]).toEqual([true, true])
  expect(sendError).toHaveBeenCalledWith('EACCES')

  bridge.answers['file.cleanupLegacyModels'] = () => {}
  await act(result.current.handleUpgradeConfirm)
  expect([result.current.showUpgradeModal, willAskAgain()]).toEqual([false, false])
})
