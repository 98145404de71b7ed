import { OBS_LOGGER } from '@renderer/services/log'
import type { IpcMainSendType } from '@shared/types/ipc'
import { type DependencyList, useEffect, useLayoutEffect, useRef } from 'react'

/** Gets the values that the main process sent. Each handler states the ones it expects. */
export type EventHandler = (...payload: never[]) => unknown
export type HandlerMap = Partial<Record<IpcMainSendType, EventHandler | undefined>>

function subscribe(channel: IpcMainSendType, handler: EventHandler, isQuiet: boolean): () => void {
  return window.shellBridge.on(channel, (...payload) => {
    if (!isQuiet) {
      OBS_LOGGER.debug({
        event: 'ipc.listen',
        message: `[${window._CUSTOM_WINDOW_NAME || 'unknown'}] IPC event: ${channel}`,
        context: { type: channel, argsCount: payload.length },
      })
    }
    handler(...(payload as never[]))
  })
}

const channelsOf = (handlers: HandlerMap) => Object.keys(handlers) as IpcMainSendType[]

/** Deliveries on `quietChannels` stay out of the log. Answers the function that ends all these subscriptions. */
export function listenManyIPC(handlers: HandlerMap, quietChannels: readonly IpcMainSendType[] = []): () => void {
  const removers = channelsOf(handlers).flatMap((channel) => {
    const handler = handlers[channel]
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
  quietChannels: readonly IpcMainSendType[] = [],
): void {
  const latest = useRef({ handlers: {} as HandlerMap, quietChannels })
  useLayoutEffect(() => {
    latest.current = { handlers: createHandlers(), quietChannels }
  })
  useEffect(() => {
    const forwarders: HandlerMap = {}
    for (const channel of channelsOf(latest.current.handlers)) {
      forwarders[channel] = (...payload) => latest.current.handlers[channel]?.(...payload)
    }
    return listenManyIPC(forwarders, latest.current.quietChannels)
  }, resubscribeOn)
}

export function useListenIPC(
  channel: IpcMainSendType,
  handler: EventHandler,
  resubscribeOn: DependencyList = [],
  isQuiet = false,
): void {
  useListenManyIPC(() => ({ [channel]: handler }), [channel, ...resubscribeOn], isQuiet ? [channel] : [])
}
