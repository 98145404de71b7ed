import { availableParallelism, loadavg } from 'node:os'

/** About 10 µs, in which the threads of a free machine mostly meet. */
const SPINS_WHEN_FREE = '1000'

/**
 * A decode's threads wait for each other thousands of times a second. Left alone they spin for milliseconds each time;
 * where other work wants the cores, they so keep away the very thread that they wait for, and a decode takes up to ten
 * times as long. Call this before the library is loaded, which reads the setting once.
 */
export function waitBriefly(): void {
  const [lastMinute = 0] = loadavg()
  if (process.platform !== 'linux') return
  process.env.GOMP_SPINCOUNT ??= lastMinute > availableParallelism() ? '0' : SPINS_WHEN_FREE
}
