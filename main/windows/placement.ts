import { OBS_LOGGER } from '@main/core/logger'
import { type Bounds, type DesktopWindow, displays } from '@platform'
import { WindowAnchor } from '@shared/types/windows'

/** How far along the window's width and height the anchor lies. At 0 the window goes where it is told. */
const ANCHOR_POINTS = new Map<WindowAnchor, [across: number, down: number]>([
  [WindowAnchor.LeftTop, [0, 0]],
  [WindowAnchor.CenterTop, [0.5, 0]],
  [WindowAnchor.RightTop, [1, 0]],
  [WindowAnchor.CenterLeft, [0, 0.5]],
  [WindowAnchor.Center, [0.5, 0.5]],
  [WindowAnchor.CenterRight, [1, 0.5]],
  [WindowAnchor.LeftBottom, [0, 1]],
  [WindowAnchor.CenterBottom, [0.5, 1]],
  [WindowAnchor.RightBottom, [1, 1]],
])

export function calculateAnchoredBounds(current: Bounds, target: Partial<Bounds>, anchor: WindowAnchor): Bounds {
  const point = ANCHOR_POINTS.get(anchor)
  if (!point) OBS_LOGGER.warn({ event: 'window.bounds.anchor', message: 'Unknown anchor type', context: { anchor } })
  const [across, down] = point ?? [0, 0]
  const { width = current.width, height = current.height, x = current.x, y = current.y } = target
  return {
    x: Math.round(across ? current.x + (current.width - width) * across : x),
    y: Math.round(down ? current.y + (current.height - height) * down : y),
    width,
    height,
  }
}

const centredX = (area: Bounds, width: number) => Math.round(area.x + (area.width - width) / 2)

export function positionWindowAtTop(window: DesktopWindow, offsetY = 30): void {
  const { workArea, bounds } = displays.getPrimaryDisplay()
  const { width } = window.getBounds()
  const position = { x: centredX(workArea, width), y: Math.round(workArea.y + offsetY) }
  OBS_LOGGER.debug({
    event: 'window.position.top',
    message: 'Position window at top',
    context: { ...position, offsetY },
    extra: { displayWorkArea: workArea, displayBounds: bounds, windowWidth: width },
  })
  window.setBounds(position)
}

interface BottomRules {
  /** Part of the screen that must stay in reach. Where it leaves room for `minHeight`, the window becomes that low. */
  keepClear?: Bounds
  minHeight?: number
}

/** At the bottom centre; at the top where the window would cover what must be kept clear. */
export function positionWindowAtBottom(window: DesktopWindow, { keepClear, minHeight = 0 }: BottomRules = {}): void {
  const { workArea } = displays.getPrimaryDisplay()
  const { width, height } = window.getBounds()
  const x = centredX(workArea, width)
  const end = workArea.y + workArea.height
  const room = keepClear ? end - keepClear.y - keepClear.height : height
  const fitting = Math.min(height, Math.max(Math.floor(room), minHeight))
  const y = Math.round(room < fitting ? workArea.y : end - fitting)
  window.setBounds(fitting < height ? { x, y, height: fitting } : { x, y })
}
