/** In pixels, from the picture's top left corner. */
export interface KeyBox {
  left: number
  top: number
  width: number
  height: number
}

const FAR_APART_PX = 200
export const WHOLE_PICTURE = { scale: 1, x: 0, y: 0 }

const centreOf = ({ left, top, width, height }: KeyBox) => ({ x: left + width / 2, y: top + height / 2 })

export function calculateKeyDistance(one: KeyBox, other: KeyBox): number {
  const [from, to] = [centreOf(one), centreOf(other)]
  return Math.hypot(from.x - to.x, from.y - to.y)
}

function boxAround(keys: readonly KeyBox[]): KeyBox {
  const left = Math.min(...keys.map((key) => key.left))
  const top = Math.min(...keys.map((key) => key.top))
  const right = Math.max(...keys.map((key) => key.left + key.width))
  const bottom = Math.max(...keys.map((key) => key.top + key.height))
  return { left, top, width: right - left, height: bottom - top }
}

/** How far to move a lone key towards the middle three fifths of a side. */
function shiftIntoMiddle(centre: number, length: number, margin: number): number {
  const [start, end] = [length * 0.2, length * 0.8]
  if (centre < start) return start - centre + margin
  return centre > end ? end - centre - margin : 0
}

/** Zooms to a lone key near the edge, and to keys that lie close together. */
export function focusOnKeys(picture: Pick<KeyBox, 'width' | 'height'>, keys: readonly KeyBox[]) {
  const [first] = keys
  if (!first) return WHOLE_PICTURE
  if (keys.length === 1) {
    const centre = centreOf(first)
    const x = shiftIntoMiddle(centre.x, picture.width, 50)
    const y = shiftIntoMiddle(centre.y, picture.height, 30)
    return x || y ? { scale: 1.4, x, y } : WHOLE_PICTURE
  }
  if (keys.some((one) => keys.some((other) => calculateKeyDistance(one, other) > FAR_APART_PX))) return WHOLE_PICTURE
  const box = boxAround(keys)
  const centre = centreOf(box)
  const scale = Math.min(
    picture.width / Math.max(box.width + 100, 200),
    picture.height / Math.max(box.height + 100, 150),
    1.5,
  )
  return { scale, x: picture.width / 2 - centre.x, y: picture.height / 2 - centre.y }
}
