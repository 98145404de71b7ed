import type { ChildProcess } from 'node:child_process'
import { endOf, FFMPEG, startHelper } from '../children'
import type { Size, Surface } from './surface'

const RETRY_MS = 200

/** Every second pixel has a colour of its own, so sides are even. */
const even = (length: number) => Math.max(16, length - (length % 2))

/** Keeps the newest picture of a surface, in the size that the surface had first. */
export class Grabber {
  readonly frameBytes: number
  /** Resolves with the first picture. */
  readonly hasBegun: Promise<void>
  private newest?: Buffer
  private filling: Buffer
  private filled = 0
  private child?: ChildProcess
  private grabbed?: Size
  private isStopped = false
  private onFirst: () => void = () => {}

  static async create(surface: Surface, frameRate: number): Promise<Grabber> {
    const { width, height } = (await surface.readSize()) ?? { width: 0, height: 0 }
    return new Grabber(surface, { width: even(width), height: even(height) }, frameRate)
  }

  private constructor(
    private readonly surface: Surface,
    readonly size: Size,
    readonly frameRate: number,
  ) {
    this.frameBytes = (size.width * size.height * 3) / 2
    this.filling = Buffer.alloc(this.frameBytes)
    this.hasBegun = new Promise((resolve) => {
      this.onFirst = resolve
    })
    surface.on('changed', () => void this.adjust())
    void this.run()
  }

  /** A black picture. */
  createFrame(): Buffer {
    return Buffer.alloc(this.frameBytes, 128).fill(16, 0, this.size.width * this.size.height)
  }

  /** Leaves the target as it is while there is no picture yet. */
  copyNewest(target: Buffer): void {
    this.newest?.copy(target)
  }

  stop(): void {
    this.isStopped = true
    this.child?.kill('SIGKILL')
  }

  /** ffmpeg ends whenever the window shrinks or is hidden, and goes on with the old part when it grows. */
  private async adjust(): Promise<void> {
    const size = await this.surface.readSize()
    if (size?.width !== this.grabbed?.width || size?.height !== this.grabbed?.height) this.child?.kill('SIGKILL')
  }

  private async run(): Promise<void> {
    while (!this.isStopped) {
      const size = await this.surface.readSize()
      if (size && (await this.surface.isShown())) {
        this.grabbed = size
        await this.grab(size)
      }
      if (!this.isStopped) await this.nextChance()
    }
  }

  private nextChance(): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, RETRY_MS)
      this.surface.once('changed', () => {
        clearTimeout(timer)
        resolve()
      })
    })
  }

  private async grab(grabbed: Size): Promise<void> {
    const { width, height } = this.size
    const isSame = even(grabbed.width) === width && even(grabbed.height) === height
    const fit = `${width}:${height}:force_original_aspect_ratio=decrease:force_divisible_by=2:`
    const filters = [
      ...(isSame ? [`crop=${width}:${height}:0:0`] : []),
      `scale=${isSame ? '' : fit}out_color_matrix=bt709:out_range=tv`,
      'format=yuv420p',
      ...(isSame ? [] : [`pad=${width}:${height}:-1:-1`]),
    ]
    const window = this.surface.isScreen ? [] : ['-window_id', String(this.surface.id)]
    const child = startHelper(
      FFMPEG,
      [
        ...['-nostdin', '-loglevel', 'error', '-probesize', '32', '-analyzeduration', '0'],
        ...['-f', 'x11grab', '-framerate', String(this.frameRate), ...window, '-i', process.env.DISPLAY ?? ''],
        // After a delay it would make up for the missing pictures, and bring all later ones too late.
        ...['-vf', filters.join(), '-vsync', 'passthrough', '-f', 'rawvideo', 'pipe:1'],
      ],
      ['ignore', 'pipe', 'ignore'],
    )
    this.child = child
    this.filled = 0
    child.stdout?.on('data', (bytes: Buffer) => this.collect(bytes))
    await endOf(child)
  }

  private collect(bytes: Buffer): void {
    for (let at = 0; at < bytes.length; ) {
      const count = Math.min(bytes.length - at, this.frameBytes - this.filled)
      bytes.copy(this.filling, this.filled, at, at + count)
      at += count
      this.filled += count
      if (this.filled < this.frameBytes) return
      const old = this.newest
      this.newest = this.filling
      this.filling = old ?? Buffer.alloc(this.frameBytes)
      this.filled = 0
      this.onFirst()
    }
  }
}
