import { OBS_LOGGER } from '@main/core/logger'
import { type Bounds, type Display, displays } from '@platform'
import type { ScreenPoint } from '@shared/dictation/helper-protocol'

export interface PlacementSettings {
  offsetX?: number
  offsetY?: number
  /** The least distance from the edges of the screen. */
  margin?: number
}

type Size = Pick<Bounds, 'width' | 'height'>

/** The display with that point, else the nearest one: a window can reach over the edge of the screen. */
export function displayAt({ x, y }: ScreenPoint): Display {
  const distanceTo = ({ bounds }: Display) =>
    Math.hypot(
      Math.max(bounds.x - x, 0, x - bounds.x - bounds.width + 1),
      Math.max(bounds.y - y, 0, y - bounds.y - bounds.height + 1),
    )
  const nearest = (one: Display, other: Display) => (distanceTo(other) < distanceTo(one) ? other : one)
  return displays.getAllDisplays().reduce(nearest, displays.getPrimaryDisplay())
}

/** Left of the text cursor and above it. */
export function calculateWindowPosition(
  cursor: ScreenPoint,
  size: Size,
  settings: PlacementSettings = {},
): ScreenPoint {
  const { offsetX = -10, offsetY = -10 } = settings
  const position = { x: cursor.x - size.width + offsetX, y: cursor.y - size.height + offsetY }
  const context = { cursor, size, position }
  OBS_LOGGER.debug({ event: 'cli.window.position', message: 'Window position calculated', context })
  return position
}

/** Held between both ends; the lower one wins when they cross. */
const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

export function adjustForScreenBounds(
  position: ScreenPoint,
  size: Size,
  screen: Bounds,
  settings: PlacementSettings = {},
): ScreenPoint {
  const { offsetX = -10, margin = 10 } = settings
  let { x, y } = position
  // To the other side of the text cursor.
  if (x < screen.x + margin) x += size.width + 2 * Math.abs(offsetX)
  const [right, bottom] = [screen.x + screen.width, screen.y + screen.height]
  if (x + size.width > right - margin) x = right - size.width - margin
  if (y < screen.y + margin) y = screen.y + margin
  if (y + size.height > bottom - margin) y = bottom - size.height - margin
  const adjusted = { x: clamp(x, screen.x, right - size.width), y: clamp(y, screen.y, bottom - size.height) }
  const context = { position, adjusted, screen }
  OBS_LOGGER.debug({
    event: 'cli.window.position.adjust',
    message: 'Position adjusted for screen bounds',
    context,
  })
  return adjusted
}
