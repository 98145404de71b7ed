/*
 * Checks the bridge and its logger against a fake shell whose invoke rejects with a chosen
 * message. Both are built around the same fake, so the error that the page gets and the line that
 * the log gets can be compared after one call. The last test stops at the channel checks, before
 * the fake's rejection matters.
 */
import { IpcMainSendType, LOG_CHANNEL } from '@shared/types/ipc'
import type { PageShell } from '@shared/types/page-shell'
import { expect, test, vi } from 'vitest'
import { createBridge, createBridgeLogger } from './create-bridge'

vi.spyOn(console, 'error').mockImplementation(() => {})

function bridgeFailingWith(message: string) {
  const shell = { invoke: () => Promise.reject(new Error(message)), send: vi.fn(), on: vi.fn() }
  return { shell, ...createBridge(shell as unknown as PageShell, createBridgeLogger(shell as unknown as PageShell)) }
}

test('a failure reaches the page as it is, and the log without the words sent', async () => {
  const { api, shell } = bridgeFailingWith('Cannot open it')
  await expect(api.action('note.save', 'my private words')).rejects.toEqual(new Error('Cannot open it'))
  // 'my private words' has 16 characters, and only that length may show in the log.
  expect(shell.send).toHaveBeenCalledExactlyOnceWith(LOG_CHANNEL, expect.stringContaining('"string(len=16)"'))
})

test.each([
  ['translator.storeServiceKey', 'DeepL', 'good-key'],
  ['aiService.addOne', { name: 'Mine', apiKey: 'good-key' }],
])('the log gets no key, however short it is, when %s fails', async (path, ...args) => {
  // The first row passes its key as a bare argument, the second under a property name.
  const { api, shell } = bridgeFailingWith('No room')
  await expect(api.action(path, ...args)).rejects.toThrow()
  expect(shell.send).toHaveBeenCalledOnce()
  expect(JSON.stringify(shell.send.mock.calls)).not.toContain('good-key')
})

test('pages use known channels only, and cannot pose as the main process', async () => {
  const { shellBridge } = bridgeFailingWith('')
  expect(() => shellBridge.on('other' as never, () => {})).toThrow('Unknown channel')
  // This is a real channel, but one that pages may not send on.
  expect(() => shellBridge.send(IpcMainSendType.TranscriptionSlotAvailable)).toThrow('Unknown channel')
  await expect(shellBridge.invoke('other')).rejects.toThrow('Unknown channel')
})
