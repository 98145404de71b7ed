/*
 * Starts several copies on one data folder and checks that a single one gets the lock while it
 * hears the others' command lines. It begins with the remains of a killed run, and ends with a
 * release and a new start.
 */
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { isDataInUse, isInUse } from '../../scripts/setup/open-copies.mjs'
import { takeInstanceLock } from './single-instance'

test.each([
  ['short', 'a'],
  ['too long for a socket', 'a'.repeat(120)],
])('of copies that start together after a kill, one runs and hears of the others (path %s)', async (_kind, name) => {
  const folder = join(process.env.QM_APP_USER_DATA_DIR!, name)
  mkdirSync(join(folder, 'instance.starting'), { recursive: true })
  // A marker dated 1970 is far older than three seconds, so it counts as stale.
  utimesSync(join(folder, 'instance.starting'), 0, 0)
  writeFileSync(join(folder, 'instance.sock'), '')

  const heard: string[][] = []
  const start = (link: string) => takeInstanceLock(folder, [link], (commandLine) => heard.push(commandLine))
  const locks = await Promise.all(['first', 'second', 'third'].map(start))
  expect(locks.filter(Boolean)).toHaveLength(1)
  // The command lines arrive over the socket, perhaps after the locks are settled, hence the
  // polling.
  await expect.poll(() => heard.flat().sort()).toEqual(['first', 'second', 'third'].filter((_, index) => !locks[index]))

  // Set-up asks before it replaces a build, and is no second start.
  if (name === 'a') expect(await isDataInUse(folder)).toBe(true)
  if (process.platform === 'linux')
    expect([await isInUse(import.meta.dirname), await isInUse(folder)]).toEqual([true, false])
  expect(heard).toHaveLength(2)

  locks.find(Boolean)!.release()
  const later = await start('later')
  expect(later).toBeDefined()
  later!.release()
})
