import type { ChildProcess } from 'node:child_process'
import { endOf, FFMPEG, startHelper } from '../children'
import { even, Pictures } from './pictures'
import type { Size, Surface } from './surface'

const RETRY_MS = 200

/** Keeps the newest picture of a surface, in the size that the surface had first. */
export class Grabber extends Pictures {
  private child?: ChildProcess
  private grabbed?: Size
  private isStopped = false

  static async create(surface: Surface, frameRate: number): Promise<Grabber> {
    const { width, height } = (await surface.readSize()) ?? { width: 0, height: 0 }
    return new Grabber(surface, { width: even(width), height: even(height) }, frameRate)
  }

  private constructor(
    private readonly surface: Surface,
    size: Size,
    frameRate: number,
  ) {
    super(size, frameRate)
    surface.on('changed', () => void this.adjust())
    void this.run()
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
        // After a delay it would make up for the missing pictures, and bring all later ones too late. So would several
        // threads: they go on holding as many pictures back as were waiting then.
        ...['-vf', filters.join(), '-vsync', 'passthrough', '-threads', '1', '-f', 'rawvideo', 'pipe:1'],
      ],
      ['ignore', 'pipe', 'ignore'],
    )
    this.child = child
    this.collectFrom(child.stdout)
    await endOf(child)
  }
}
