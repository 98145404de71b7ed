/*
 * Picks the next page to create ahead of its visit and schedules its mounting. Adding it to the
 * mounted list causes a new render, which picks the following one, until none is left.
 */
import { runWhenIdle } from '@renderer/utils/idle'
import { type Dispatch, type SetStateAction, useEffect } from 'react'

const DEFAULT_FIRST_DELAY_MS = 0
const DEFAULT_NEXT_DELAY_MS = 160
const DEFAULT_IDLE_TIMEOUT_MS = 600

interface PrecreateOptions {
  enabled?: boolean
  currentPath: string
  keepAliveRoutes: readonly string[]
  priorityRoutes?: readonly string[]
  mountedRoutes: readonly string[]
  setMountedRoutes: Dispatch<SetStateAction<string[]>>
  firstDelayMs?: number
  nextDelayMs?: number
}

/**
 * Returns the same array when the path is present, so React sees no change of state and the chain
 * does not loop.
 */
export const withRoute = (routes: string[], path: string) => (routes.includes(path) ? routes : [...routes, path])

/** Creates the pages not yet visited, one at a time: each one that is added schedules the next. */
export function useRoutePrecreateManager({
  enabled = true,
  currentPath,
  keepAliveRoutes,
  priorityRoutes = keepAliveRoutes,
  mountedRoutes,
  setMountedRoutes,
  firstDelayMs = DEFAULT_FIRST_DELAY_MS,
  nextDelayMs = DEFAULT_NEXT_DELAY_MS,
}: PrecreateOptions): void {
  const next = priorityRoutes.find(
    (path) => keepAliveRoutes.includes(path) && path !== currentPath && !mountedRoutes.includes(path),
  )
  // With one page mounted the next comes after firstDelayMs, without waiting for idle time. Later
  // ones wait nextDelayMs and then for runWhenIdle.
  const isFirst = mountedRoutes.length <= 1

  useEffect(() => {
    if (!enabled || next === undefined) return
    const mount = () => setMountedRoutes((routes) => withRoute(routes, next))
    let cancelIdle: (() => void) | undefined
    const mountWhenIdle = () => {
      cancelIdle = runWhenIdle(mount, DEFAULT_IDLE_TIMEOUT_MS)
    }
    const timer = isFirst ? setTimeout(mount, firstDelayMs) : setTimeout(mountWhenIdle, nextDelayMs)
    // Both must be cancelled: the timer may still be pending, or may have fired and left an idle
    // request behind.
    return () => {
      clearTimeout(timer)
      cancelIdle?.()
    }
  }, [enabled, next, isFirst, setMountedRoutes, firstDelayMs, nextDelayMs])
}
