import type { ChildProcess } from 'node:child_process'
import type { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { isDeepStrictEqual } from 'node:util'
import { endOf, startHelper } from '../children'
import { even, Pictures } from './pictures'
import type { Size } from './surface'

const LAUNCHER = 'gst-launch-1.0'
const PIXEL_BYTES = 4
const ALPHA = 3
const HALF = 127
/** No window is smaller. */
const STRIDE = 8
/** Between two looks at the shape of a window. */
const LOOK_MS = 500

/** On a busy computer pictures are left out, and none comes late. */
const NEWEST_ONLY = ['queue', 'leaky=downstream', 'max-size-buffers=1']

type Step = (string | number)[]
const pipeline = (...steps: Step[]) => steps.flatMap((step, index) => (index > 0 ? ['!', ...step] : step)).map(String)

/** Each row of a plane: how many bytes it has, and how many it comes with, which is a multiple of four. */
function rowsOf({ width, height }: Size): { bytes: number; delivered: number; count: number }[] {
  const rows = (bytes: number, count: number) => ({ bytes, delivered: Math.ceil(bytes / 4) * 4, count })
  return [rows(width, height), rows(width / 2, height / 2), rows(width / 2, height / 2)]
}

interface Part extends Size {
  left: number
  top: number
}

interface View {
  /** Of the stream, which is as large as the screen. */
  whole: Size
  /** Around a window nothing is drawn. */
  window: Part
}

/** The part of a picture that a window fills. Its shadow is not part of it. */
export function findWindow(picture: Buffer, { width, height }: Size): Part {
  const isFilled = (x: number, y: number) => (picture[(y * width + x) * PIXEL_BYTES + ALPHA] ?? 0) > HALF
  const isRowFilled = (y: number) => {
    for (let x = 0; x < width; x += STRIDE) if (isFilled(x, y)) return true
    return false
  }
  const isColumnFilled = (x: number) => {
    for (let y = 0; y < height; y += STRIDE) if (isFilled(x, y)) return true
    return false
  }
  let [left, top, right, bottom] = [0, 0, width, height]
  while (top < height && !isRowFilled(top)) top++
  // A window that does not show yet has no part, and a film needs some size.
  if (top === height) return { left: 0, top: 0, width, height }
  while (!isRowFilled(bottom - 1)) bottom--
  while (left < width - 1 && !isColumnFilled(left)) left++
  while (right > left + 1 && !isColumnFilled(right - 1)) right--
  return { left, top, width: right - left, height: bottom - top }
}

async function look(node: number): Promise<View> {
  const steps = pipeline(
    ['pipewiresrc', `path=${node}`, 'num-buffers=1'],
    ['videoconvert'],
    ['video/x-raw,format=BGRA'],
    ['fdsink', 'fd=3'],
  )
  const child = startHelper(LAUNCHER, ['-v', ...steps], ['ignore', 'pipe', 'pipe', 'pipe'])
  const outputs = [child.stdout, child.stderr, child.stdio[3]].map((output) => buffer(output as Readable))
  const [told, failure, picture] = await Promise.all(outputs)
  const [, width = 0, height = 0] =
    /src: caps = video\/x-raw, format=.*? width=\(int\)(\d+), height=\(int\)(\d+)/.exec(String(told)) ?? []
  const whole = { width: Number(width), height: Number(height) }
  if (!picture?.length || picture.length < whole.width * whole.height * PIXEL_BYTES) {
    throw new Error(`The desktop shows nothing of what was chosen: ${failure}`)
  }
  return { whole, window: findWindow(picture, whole) }
}

/** What a Wayland desktop shows of the window or screen that its user has chosen, as a stream of PipeWire. */
export class DesktopCast extends Pictures {
  /** In the other way GStreamer gives white a tint. */
  override readonly colours = 'smpte170m'
  /** Resolves when nothing more comes. */
  readonly ended: Promise<void>
  private child?: ChildProcess
  private window: Part
  private isStopped = false
  private readonly rows: ReturnType<typeof rowsOf>

  static async create(node: number, frameRate: number): Promise<DesktopCast> {
    return new DesktopCast(node, await look(node), frameRate)
  }

  private constructor(
    private readonly node: number,
    private readonly view: View,
    frameRate: number,
  ) {
    const size = { width: even(view.window.width), height: even(view.window.height) }
    const rows = rowsOf(size)
    super(
      size,
      frameRate,
      rows.reduce((sum, { delivered, count }) => sum + delivered * count, 0),
    )
    this.rows = rows
    this.window = view.window
    this.ended = this.run()
  }

  override copyNewest(target: Buffer): void {
    let [from, to] = [0, 0]
    for (const { bytes, delivered, count } of this.rows) {
      for (let row = 0; row < count; row++, from += delivered, to += bytes) {
        this.newest?.copy(target, to, from, from + bytes)
      }
    }
  }

  stop(): void {
    this.isStopped = true
    this.child?.kill('SIGKILL')
  }

  /** Once more for each size that the window gets. */
  private async run(): Promise<void> {
    let filmed: Part | undefined
    while (!this.isStopped && this.window !== filmed) {
      filmed = this.window
      await this.film(filmed)
    }
  }

  private async film({ left, top, width, height }: Part): Promise<void> {
    const { size, frameRate, node, view } = this
    const { whole } = view
    const isWholeScreen = view.window.width === whole.width && view.window.height === whole.height
    const steps = pipeline(
      ['pipewiresrc', `path=${node}`],
      [`video/x-raw,max-framerate=[1/1,${frameRate}/1]`],
      ['tee', 'name=all'],
      NEWEST_ONLY,
      [
        ...['videocrop', `left=${left}`, `right=${Math.max(0, whole.width - left - even(width))}`],
        ...[`top=${top}`, `bottom=${Math.max(0, whole.height - top - even(height))}`],
      ],
      ['videoconvert'],
      // In another size than at first it stays whole.
      ['videoscale', 'add-borders=true'],
      [`video/x-raw,format=I420,colorimetry=bt601,pixel-aspect-ratio=1/1,width=${size.width},height=${size.height}`],
      ['fdsink', 'fd=1', 'sync=false'],
    )
    const shape = pipeline(
      ['all.'],
      NEWEST_ONLY,
      ['videoconvert'],
      ['video/x-raw,format=BGRA'],
      ['fdsink', 'fd=3', 'sync=false'],
    )
    const child = startHelper(
      LAUNCHER,
      ['-q', ...steps, ...(isWholeScreen ? [] : shape)],
      ['ignore', 'pipe', 'ignore', 'pipe'],
    )
    this.child = child
    this.collectFrom(child.stdout)
    this.watchShape(child.stdio[3] as Readable)
    await endOf(child)
  }

  private watchShape(pictures: Readable): void {
    const { whole } = this.view
    const picture = Buffer.alloc(whole.width * whole.height * PIXEL_BYTES)
    let filled = 0
    pictures.on('data', (bytes: Buffer) => {
      for (let at = 0; at < bytes.length; ) {
        const count = bytes.copy(picture, filled, at)
        at += count
        filled = (filled + count) % picture.length
        if (filled > 0) continue
        this.compare(findWindow(picture, whole))
        pictures.pause()
        setTimeout(() => pictures.resume(), LOOK_MS)
      }
    })
  }

  private compare(window: Part): void {
    if (isDeepStrictEqual(window, this.window)) return
    this.window = window
    this.child?.kill('SIGKILL')
  }
}
