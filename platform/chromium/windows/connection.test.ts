/*
 * Checks that events around a reload reach the load they are meant for, whether the new page's
 * socket or the browser's news of the replacement comes first. A fake socket feeds encoded
 * messages to a real PageConnection and records the channels of the events written back.
 */
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import type { WebSocket } from 'ws'
import type { DesktopWindow } from '../../types/window'
import { decode, encode, type HostMessage } from '../wire'
import { PageConnection } from './connection'

/** Connects a load of the page, lets it store and speak, and answers the channels of the events that it then gets. */
function connect(connection: PageConnection, loadId: string): unknown[] {
  const heard: unknown[] = []
  function send(frame: string) {
    const [kind, channel] = decode(frame) as HostMessage
    if (kind === 'event') heard.push(channel)
  }
  const socket = Object.assign(new EventEmitter(), { readyState: 1, OPEN: 1, send })
  connection.take(socket as unknown as WebSocket, loadId)
  socket.emit('message', encode(['control', 1, 'store', [{}]]), false)
  // Drops anything released by the store message, so events let out before the page listens would
  // fail the test.
  heard.length = 0
  socket.emit('message', encode(['control', 2, 'changed', []]), false)
  return heard
}

test.each(['before', 'after'])(
  'a reloaded page gets its events when it connects %s the browser tells of it',
  (when) => {
    const window = { isDestroyed: () => false } as DesktopWindow
    const connection = new PageConnection(window, { invoke: vi.fn(), deliver: vi.fn() }, vi.fn(), {
      log: vi.fn(),
      logAbsence: vi.fn(),
    })
    const oldPage = connect(connection, 'old')
    connection.noteLoadBegun()
    connection.send('while leaving', [])

    const early = when === 'before' ? connect(connection, 'new') : undefined
    // If the new page is connected already, its line is not the leaving one and stays; otherwise
    // the old line ends and the next event waits.
    connection.notePageReplaced()
    connection.send('after loading', [])
    expect([oldPage, early ?? connect(connection, 'new')]).toEqual([['while leaving'], ['after loading']])
  },
)
