/** Handles an event after all of the page's own listeners, unless one of them has dealt with it. */
export function onUnhandled<Name extends keyof WindowEventMap>(
  name: Name,
  handle: (event: WindowEventMap[Name]) => void,
): void {
  const last = (event: WindowEventMap[Name]) => {
    if (!event.defaultPrevented) handle(event)
  }
  // Added anew while the event is on its way down, the listener is the last one when it comes back up.
  const moveToEnd = () => {
    removeEventListener(name, last)
    addEventListener(name, last, { passive: false })
  }
  addEventListener(name, moveToEnd, { capture: true, passive: true })
}
