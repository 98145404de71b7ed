import { setTimeout as sleep } from 'node:timers/promises'

/** Wide, so that a busy machine fails nothing. */
export const PATIENCE_MS = 120_000

/** Looks until there is something, and answers it. */
export async function waitFor<Found>(
  what: string,
  look: () => Found | undefined | false | Promise<Found | undefined | false>,
): Promise<Found> {
  const deadline = Date.now() + PATIENCE_MS
  while (Date.now() < deadline) {
    const found = await look()
    if (found) return found
    await sleep(25)
  }
  throw new Error(`Gave up waiting for ${what}`)
}
