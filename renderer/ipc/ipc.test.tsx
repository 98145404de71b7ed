/*
 * Checks both directions of the bridge: requests built from a path of names, and events handed to
 * listeners. Events are sent by hand, and the tests compare what was heard with what was logged.
 */
import { initLog } from '@renderer/services/log'
import { installBridge } from '@renderer/testing/bridge'
import { IpcMainSendType, LOG_CHANNEL } from '@shared/types/ipc'
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ipcAction } from './action'
import { type HandlerMap, listenManyIPC, useListenManyIPC } from './listen'

const { WindowMax, MenuLanguageChange } = IpcMainSendType

test('a group handle can be kept or awaited, and passes path and arguments on unchanged', async () => {
  installBridge({ 'file.join': (...parts: string[]) => parts.join('/') })
  // Resolving a promise looks for `then` on the handle. The proxy answers undefined, so the handle
  // comes through as it is.
  const file = await Promise.resolve(ipcAction.file)
  expect(await file.join('a', 'b')).toBe('a/b')
})

test('deliveries are logged unless their channel is quiet, and debug lines stay out of the log file', () => {
  const bridge = installBridge()
  const debug = vi.spyOn(console, 'debug').mockImplementation(() => {})
  initLog({ isPacked: true })
  const heard = vi.fn()
  const stop = listenManyIPC({ [WindowMax]: heard, [MenuLanguageChange]: heard }, [WindowMax])
  bridge.emit(WindowMax, true)
  bridge.emit(MenuLanguageChange, 'de')
  stop()
  // Sent after `stop`, so it must not show up in `heard`.
  bridge.emit(WindowMax, false)

  expect(heard.mock.calls).toEqual([[true], ['de']])
  expect(debug.mock.calls).toEqual([[expect.stringContaining('[unknown] IPC event: menu.language.change')]])
  expect(bridge.sent.filter(([channel]) => channel === LOG_CHANNEL)).toEqual([])
})

test('the hook uses the latest handlers at once, but hears a new channel only when told to subscribe anew', () => {
  const bridge = installBridge()
  const heard: string[] = []
  const hear = (name: string) => () => heard.push(name)
  const emitBoth = () => [WindowMax, MenuLanguageChange].map((channel) => bridge.emit(channel))
  const { rerender, unmount } = renderHook(({ map, key }) => useListenManyIPC(() => map, [key]), {
    initialProps: { map: { [WindowMax]: hear('old') } as HandlerMap, key: 1 },
  })

  // The key is unchanged, so the subscriptions stay: `WindowMax` reaches the new handler, while
  // `MenuLanguageChange` is not yet listened to.
  rerender({ map: { [WindowMax]: hear('new'), [MenuLanguageChange]: hear('too early') }, key: 1 })
  emitBoth()
  // The new key reads the channels again. `WindowMax` has left the map and falls silent, so only
  // `added` is heard.
  rerender({ map: { [MenuLanguageChange]: hear('added') }, key: 2 })
  emitBoth()
  unmount()
  emitBoth()
  expect(heard).toEqual(['new', 'added'])
})
