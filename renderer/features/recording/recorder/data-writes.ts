import { OBS_LOGGER } from '@renderer/services/log'
import { toError } from './recorder-events'

/** The writes that a screen makes of a recording's chunks. */
export class DataWrites {
  private readonly pending = new Set<Promise<void>>()

  constructor(private readonly onFailed?: (error: Error) => void) {}

  /** Anything but a promise has already happened. */
  track(write: unknown): void {
    if (!(write instanceof Promise)) return
    const settled = write
      .then(
        () => {},
        (cause) => {
          const error = toError(cause)
          OBS_LOGGER.error({
            event: 'recorder.data-write.failed',
            message: 'Recorder data write failed',
            extra: { error: error.message },
          })
          this.onFailed?.(error)
        },
      )
      .finally(() => void this.pending.delete(settled))
    this.pending.add(settled)
  }

  /** Waits for those that come meanwhile, too. */
  async idle(): Promise<void> {
    while (this.pending.size > 0) await Promise.all(this.pending)
  }
}
