/** Where the dialog around an element stands on the screen, so that a window may keep clear of its buttons. */
export function areaOfDialog(element: Element | null) {
  const box = element?.closest('[role=dialog]')?.getBoundingClientRect()
  if (!box) return undefined
  // What the desktop draws around a page is above it.
  const top = window.screenY + window.outerHeight - window.innerHeight
  return { x: window.screenX + box.x, y: top + box.y, width: box.width, height: box.height }
}
