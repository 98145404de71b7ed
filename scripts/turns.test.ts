/*
 * Starts three pieces of work at once and notes in one shared list when each begins and ends.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { inTurn } from './setup/turns.mjs'

test.runIf(process.platform === 'linux')(
  'of two commands in one folder, the second begins after the first',
  async () => {
    const seen: string[] = []
    const work = (name: string) => async () => {
      seen.push(`${name} begins`)
      // Leaves the second time to begin too early, if it did not wait.
      await sleep(50)
      seen.push(`${name} ends`)
    }
    await Promise.all([
      inTurn('/here', work('first')),
      inTurn('/here', work('second')),
      inTurn('/there', work('other')),
    ])
    expect(seen.filter((one) => !one.startsWith('other'))).toEqual([
      'first begins',
      'first ends',
      'second begins',
      'second ends',
    ])
  },
)
