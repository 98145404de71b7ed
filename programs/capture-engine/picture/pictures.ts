import type { Readable } from 'node:stream'
import type { Size } from './surface'

/** Every second pixel has a colour of its own, so sides are even. */
export const even = (length: number) => Math.max(16, length - (length % 2))

/** The newest of many pictures of one size, which come one after the other. They are planar YUV with halved colours. */
export abstract class Pictures {
  private readonly frameBytes: number
  /** How their colours were computed, as ffmpeg calls it. */
  readonly colours: string = 'bt709'
  /** Resolves with the first picture. */
  readonly hasBegun: Promise<void>
  protected newest?: Buffer
  private filling: Buffer
  private filled = 0
  private onFirst: () => void = () => {}

  /** `deliveredBytes` is for pictures that come with more than their points. */
  constructor(
    readonly size: Size,
    readonly frameRate: number,
    private readonly deliveredBytes = (size.width * size.height * 3) / 2,
  ) {
    this.frameBytes = (size.width * size.height * 3) / 2
    this.filling = Buffer.alloc(deliveredBytes)
    this.hasBegun = new Promise((resolve) => {
      this.onFirst = resolve
    })
  }

  abstract stop(): void

  /** A black picture. */
  createFrame(): Buffer {
    return Buffer.alloc(this.frameBytes, 128).fill(16, 0, this.size.width * this.size.height)
  }

  /** Leaves the target as it is while there is no picture yet. */
  copyNewest(target: Buffer): void {
    this.newest?.copy(target)
  }

  protected collectFrom(stream: Readable | null): void {
    this.filled = 0
    stream?.on('data', (bytes: Buffer) => this.collect(bytes))
  }

  private collect(bytes: Buffer): void {
    for (let at = 0; at < bytes.length; ) {
      const count = Math.min(bytes.length - at, this.deliveredBytes - this.filled)
      bytes.copy(this.filling, this.filled, at, at + count)
      at += count
      this.filled += count
      if (this.filled < this.deliveredBytes) return
      const old = this.newest
      this.newest = this.filling
      this.filling = old ?? Buffer.alloc(this.deliveredBytes)
      this.filled = 0
      this.onFirst()
    }
  }
}
