import { useEffect, useLayoutEffect, useRef, useState } from 'react'

export const MODAL_CLOSE_ANIMATION_MS = 220

/** Await it between closing a dialog and leaving its page. */
export const waitForModalCloseAnimation = (delay = MODAL_CLOSE_ANIMATION_MS) =>
  new Promise<void>((resolve) => setTimeout(resolve, delay))

/** While a dialog fades out it keeps the inputs that it last had open: its owner may have cleared them already. */
export function useKeptWhileClosing<Inputs>(opened: boolean, inputs: Inputs): Inputs {
  const lastOpen = useRef(inputs)
  const [isOnScreen, setIsOnScreen] = useState(opened)
  if (opened && !isOnScreen) setIsOnScreen(true)

  useLayoutEffect(() => {
    if (opened || !isOnScreen) lastOpen.current = inputs
  })
  useEffect(() => {
    if (opened) return
    const timer = setTimeout(() => setIsOnScreen(false), MODAL_CLOSE_ANIMATION_MS)
    return () => clearTimeout(timer)
  }, [opened])

  return !opened && isOnScreen ? lastOpen.current : inputs
}
