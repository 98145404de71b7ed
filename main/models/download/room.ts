import { freeBytes, reservedBytes } from '@main/core/free-space'

const ONE_MEGABYTE = 1_048_576
/** Other downloads fill the disk as well. */
const BYTES_BETWEEN_LOOKS = 4 * ONE_MEGABYTE

/** Ends a download or a copy before the disk is full, on which notes and settings must still find room. */
export class Room {
  private looksAt = 0

  private constructor(
    private readonly folder: string,
    private readonly reserved: number,
  ) {}

  /** Fails when `bytes` more would not fit. */
  static async for(folder: string, bytes: number): Promise<Room> {
    const room = new Room(folder, await reservedBytes(folder))
    await room.require(bytes)
    return room
  }

  async look(received: number): Promise<void> {
    if (received < this.looksAt) return
    this.looksAt = received + BYTES_BETWEEN_LOOKS
    await this.require(0)
  }

  private async require(bytes: number): Promise<void> {
    const free = await freeBytes(this.folder)
    if (free >= bytes + this.reserved) return
    const [needed, left] = [bytes + this.reserved, free].map((size) => `${Math.round(size / ONE_MEGABYTE)} MB`)
    // As the system itself would say it a little later.
    throw Object.assign(new Error(`No space: ${needed} are needed, and ${left} are free`), { code: 'ENOSPC' })
  }
}
