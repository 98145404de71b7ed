import type { Grip } from '../controls'
import type { Control } from './socket'

const EDGE_PX = 4
const CORNER_PX = 12
/** A press that moves less than this is a click. */
const SLACK_PX = 3
const CONTROLS = 'a[href], button, input, select, textarea, [role=button], [role=menuitem]'

/** Does for a window without a frame what the frame would: moving by the title bar and resizing by the edges. */
export function makeMovable(control: Control, isResizable: boolean): void {
  const cursor = new CSSStyleSheet()
  let shownEdge: Grip | undefined
  /** Whether the last press, and the one before it, have dragged the window. */
  let isDrag = false
  let wasDrag = false
  const edgeAt = (event: MouseEvent) => (isResizable && outerWidth < screen.availWidth ? findEdge(event) : undefined)

  const showEdge = (event: PointerEvent) => {
    const edge = edgeAt(event)
    if (edge === shownEdge || event.buttons) return
    shownEdge = edge
    cursor.replaceSync(edge ? `* { cursor: ${edge}-resize !important }` : '')
    if (!document.adoptedStyleSheets.includes(cursor)) document.adoptedStyleSheets.push(cursor)
  }

  const takeHold = (press: PointerEvent) => {
    const grip = press.button === 0 && (edgeAt(press) ?? (isTitleBar(press) && 'title'))
    if (!grip) return
    if (grip !== 'title') press.stopPropagation()
    const held = new AbortController()
    const options = { capture: true, signal: held.signal }
    wasDrag = isDrag
    isDrag = false
    const follow = ({ screenX, screenY }: PointerEvent) => {
      const [dx, dy] = [screenX - press.screenX, screenY - press.screenY]
      if (!isDrag && Math.hypot(dx, dy) < SLACK_PX) return
      void control('drag', grip, dx, dy, !isDrag)
      isDrag = true
    }
    const letGo = (event: PointerEvent) => {
      follow(event)
      held.abort()
    }
    addEventListener('pointermove', (event) => (event.buttons ? follow(event) : held.abort()), options)
    addEventListener('pointerup', letGo, options)
    addEventListener('selectstart', (event) => event.preventDefault(), options)
    addEventListener('dragstart', (event) => event.preventDefault(), options)
  }

  addEventListener('pointermove', showEdge, true)
  addEventListener('pointerdown', takeHold, true)
  // The title bar stays under the pointer, so that two quick drags look like a double click.
  const isDoubleClick = (event: MouseEvent) => !isDrag && !wasDrag && isTitleBar(event)
  addEventListener('dblclick', (event) => isDoubleClick(event) && void control('toggleMaximized'), true)
}

function findEdge({ clientX: x, clientY: y }: MouseEvent): Grip | undefined {
  if (Math.min(x, y, innerWidth - x, innerHeight - y) > EDGE_PX) return undefined
  const side = (at: number, size: number, low: string, high: string) =>
    at < CORNER_PX ? low : at >= size - CORNER_PX ? high : ''
  return (side(y, innerHeight, 'n', 's') + side(x, innerWidth, 'w', 'e')) as Grip
}

function isTitleBar({ target }: MouseEvent): boolean {
  if (!(target instanceof Element) || target.closest(CONTROLS)) return false
  for (let element: Element | null = target; element; element = element.parentElement) {
    const region = getComputedStyle(element).getPropertyValue('app-region')
    if (region === 'drag' || region === 'no-drag') return region === 'drag'
  }
  return false
}
