import { IpcMainSendType, LOG_CHANNEL } from '@shared/types/ipc'
import type { PageShell } from '@shared/types/page-shell'
import { expect, test, vi } from 'vitest'
import { createBridge, createBridgeLogger } from './create-bridge'

vi.spyOn(console, 'error').mockImplementation(() => {})

function bridgeFailingWith(message: string) {
  const shell = { invoke: () => Promise.reject(new Error(message)), send: vi.fn(), on: vi.fn() }
  return { shell, ...createBridge(shell as unknown as PageShell, createBridgeLogger(shell as unknown as PageShell)) }
}

test.each([
  ['Failed: common.cancel, then error.pleaseTryAgain.', 'error.pleaseTryAgain'],
  ['linkTranscription.errorMessages.configError', 'linkTranscription.errorMessages.configError'],
  ['Cannot open app.log', 'Cannot open app.log'],
])('the failure "%s" reaches the page as "%s", and the log without the words sent', async (message, shown) => {
  const { api, shell } = bridgeFailingWith(message)
  await expect(api.action('note.save', 'my private words')).rejects.toEqual(new Error(shown))
  expect(shell.send).toHaveBeenCalledExactlyOnceWith(LOG_CHANNEL, expect.stringContaining('"string(len=16)"'))
})

test('pages use known channels only, and cannot pose as the main process', async () => {
  const { shellBridge } = bridgeFailingWith('')
  expect(() => shellBridge.on('other', () => {})).toThrow('Unknown channel')
  expect(() => shellBridge.send(IpcMainSendType.WhisperRunClose)).toThrow('Unknown channel')
  await expect(shellBridge.invoke('other')).rejects.toThrow('Unknown channel')
})
