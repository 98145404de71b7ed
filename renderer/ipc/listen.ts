import { OBS_LOGGER } from '@renderer/services/log'
import type { EventArguments, EventChannel } from '@shared/types/events'
import { type DependencyList, useEffect, useLayoutEffect, useRef } from 'react'

export type EventHandler<Name extends EventChannel> = (...payload: EventArguments<Name>) => unknown
export type HandlerMap = { [Name in EventChannel]?: EventHandler<Name> | undefined }

/** Inside, an event is only passed on; the exported functions tie each handler to what its channel carries. */
type Forward = (...payload: unknown[]) => unknown

function subscribe(channel: EventChannel, handler: Forward, isQuiet: boolean): () => void {
  return window.shellBridge.on(channel, (...payload: unknown[]) => {
    if (!isQuiet) {
      OBS_LOGGER.debug({
        event: 'ipc.listen',
        message: `[${window._CUSTOM_WINDOW_NAME || 'unknown'}] IPC event: ${channel}`,
        context: { type: channel, argsCount: payload.length },
      })
    }
    handler(...payload)
  })
}

const channelsOf = (handlers: HandlerMap) => Object.keys(handlers) as EventChannel[]

/** Deliveries on `quietChannels` stay out of the log. Answers the function that ends all these subscriptions. */
export function listenManyIPC(handlers: HandlerMap, quietChannels: readonly EventChannel[] = []): () => void {
  const removers = channelsOf(handlers).flatMap((channel) => {
    const handler = handlers[channel] as Forward | undefined
    return handler ? [subscribe(channel, handler, quietChannels.includes(channel))] : []
  })
  return () => {
    for (const remove of removers) remove()
  }
}

/**
 * Listens while the component is mounted, always with the latest handlers. The set of channels is read at mount and
 * again when a value of `resubscribeOn` changes.
 */
export function useListenManyIPC(
  createHandlers: () => HandlerMap,
  resubscribeOn: DependencyList = [],
  quietChannels: readonly EventChannel[] = [],
): void {
  const latest = useRef({ handlers: {} as HandlerMap, quietChannels })
  useLayoutEffect(() => {
    latest.current = { handlers: createHandlers(), quietChannels }
  })
  useEffect(() => {
    const forwarders = channelsOf(latest.current.handlers).map((channel) => {
      const forward: Forward = (...payload) => (latest.current.handlers[channel] as Forward | undefined)?.(...payload)
      return [channel, forward]
    })
    return listenManyIPC(Object.fromEntries(forwarders), latest.current.quietChannels)
  }, resubscribeOn)
}

export function useListenIPC<Name extends EventChannel>(
  channel: Name,
  handler: EventHandler<Name>,
  resubscribeOn: DependencyList = [],
  isQuiet = false,
): void {
  useListenManyIPC(() => ({ [channel]: handler }), [channel, ...resubscribeOn], isQuiet ? [channel] : [])
}
