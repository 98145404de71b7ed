import { useCallback, useRef } from 'react'

/** Runs the last call of a burst. A pending call still runs after its owner has gone, so that a last edit is saved. */
export function useDebouncedCallback<Args extends unknown[]>(callback: (...args: Args) => unknown, delayMs: number) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  return useCallback(
    (...args: Args) => {
      clearTimeout(timer.current)
      timer.current = setTimeout(() => callback(...args), delayMs)
    },
    [callback, delayMs],
  )
}
