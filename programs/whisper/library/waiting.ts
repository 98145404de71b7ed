/** About 10 µs. */
const SPINS = '1000'

/**
 * Where a decode's threads meet, the library waits by itself, as the load allows. This is for OpenMP's own waits before
 * and after: left alone it spins for milliseconds, also on cores that others want. Call this before the library is
 * loaded, which reads the setting once.
 */
export function waitBriefly(): void {
  if (process.platform === 'linux') process.env.GOMP_SPINCOUNT ??= SPINS
}
