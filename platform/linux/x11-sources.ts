import { setTimeout as sleep } from 'node:timers/promises'
import { encodePng } from './png'
import { ask, XServer } from './x11-server'

const WHOLE_PIXMAP = 2
const ALL_PLANES = 0xffffffff
/** A 256 x 256 icon with all its smaller sizes. */
const LONGEST_ICONS = 2 ** 17
const ICON_SIDE = 64
/** For programs to draw what had been covered. */
const REDRAW_MS = 150

export interface SourceWindow {
  id: number
  title: string
  /** The program's name, as taskbars have it. */
  program: string
  /** 0 when the window does not tell. */
  pid: number
}

export interface Picture {
  width: number
  height: number
  png: Buffer
}

/** The windows that the user sees as such. */
export async function listSourceWindows(x: XServer): Promise<SourceWindow[]> {
  const ids = await x.readNumbers(x.root, '_NET_CLIENT_LIST')
  return Promise.all(
    ids.map(async (id): Promise<SourceWindow> => {
      // The owner first: a window that goes meanwhile would have a title and nobody behind it.
      const [[pid = 0], name, oldName, windowClass] = await Promise.all([
        x.readNumbers(id, '_NET_WM_PID'),
        x.read(id, '_NET_WM_NAME'),
        x.read(id, 'WM_NAME'),
        x.read(id, 'WM_CLASS'),
      ])
      const [instance = '', program = instance] = String(windowClass).split('\0')
      return { id, title: String(name) || String(oldName) || program, program, pid }
    }),
  )
}

/** The mean of every block of pixels, so that text stays readable. */
function shrink(data: Buffer, width: number, height: number, largestSide: number) {
  const step = Math.max(1, Math.ceil(Math.max(width, height) / largestSide))
  const [columns, rows] = [Math.floor(width / step), Math.floor(height / step)]
  const pixels = Buffer.alloc(columns * rows * 3)
  const area = step * step
  for (let row = 0, target = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++, target += 3) {
      let [red, green, blue] = [0, 0, 0]
      for (let y = 0; y < step; y++) {
        let at = ((row * step + y) * width + column * step) * 4
        for (let x = 0; x < step; x++, at += 4) {
          blue += data[at] ?? 0
          green += data[at + 1] ?? 0
          red += data[at + 2] ?? 0
        }
      }
      pixels[target] = red / area
      pixels[target + 1] = green / area
      pixels[target + 2] = blue / area
    }
  }
  return { width: columns, height: rows, pixels }
}

async function pictureOf(x: XServer, window: number, largestSide: number): Promise<Picture | undefined> {
  try {
    const { width, height } = await ask<{ width: number; height: number }>((reply) =>
      x.client.GetGeometry(window, reply),
    )
    const { data } = await ask<{ data: Buffer }>((reply) =>
      x.client.GetImage(WHOLE_PIXMAP, window, 0, 0, width, height, ALL_PLANES, reply),
    )
    // Only screens of 16 bits and less have smaller pixels.
    if (data.length < width * height * 4) return undefined
    const small = shrink(data, width, height, largestSide)
    return { ...small, png: await encodePng(small.width, small.height, small.pixels, 3) }
  } catch {
    return undefined
  }
}

/** Pictures of whole windows, also where others cover them. A window that does not show has none. */
export async function takePictures(windows: number[], largestSide: number): Promise<Map<number, Picture>> {
  // The windows are drawn aside for as long as the connection is open.
  const x = await XServer.connect()
  try {
    if (await x.drawAside(windows)) await sleep(REDRAW_MS)
    const pictures = new Map<number, Picture>()
    for (const window of windows) {
      const picture = await pictureOf(x, window, largestSide)
      if (picture) pictures.set(window, picture)
    }
    return pictures
  } finally {
    x.close()
  }
}

/** The window's own icon, in the size that is nearest to what lists show. */
export async function readIcon(x: XServer, window: number): Promise<Picture | undefined> {
  const numbers = await x.readNumbers(window, '_NET_WM_ICON', LONGEST_ICONS)
  const icons: { width: number; height: number; start: number }[] = []
  for (let at = 0; at + 2 < numbers.length; ) {
    const [width = 0, height = 0] = [numbers[at], numbers[at + 1]]
    const [start, end] = [at + 2, at + 2 + width * height]
    if (width * height === 0 || end > numbers.length) break
    icons.push({ width, height, start })
    at = end
  }
  const misfit = ({ width }: { width: number }) => Math.abs(width - ICON_SIDE)
  const best = icons.toSorted((one, other) => misfit(one) - misfit(other))[0]
  if (!best) return undefined
  const { width, height, start } = best
  const pixels = Buffer.alloc(width * height * 4)
  for (let index = 0; index < width * height; index++) {
    const argb = numbers[start + index] ?? 0
    pixels.writeUInt32BE(((argb << 8) | (argb >>> 24)) >>> 0, index * 4)
  }
  return { width, height, png: await encodePng(width, height, pixels, 4) }
}
