/** The message by which callers and pages tell a stop from a failure. */
export const MANUAL_STOP = 'manual-stop'

export class ManualStop extends Error {
  constructor() {
    super(MANUAL_STOP)
  }
}

export function isManualStop(error: unknown): boolean {
  return error instanceof Error && error.message === MANUAL_STOP
}

export function throwIfStopped(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new ManualStop()
}
