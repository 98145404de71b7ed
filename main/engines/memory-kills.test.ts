/*
 * Checks that a kill signal is read as a lack of memory only when the system's count of such kills
 * has changed since the engine started.
 */
import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { EngineFault, faultIn } from './failure-key'
import { followKills } from './memory-kills'

vi.mock('node:fs', { spy: true })

test.each([
  ['by the system, for want of memory', 'oom_kill 3', 'oom_kill 4', EngineFault.Memory],
  ['by hand, after the system had ended others', 'oom_kill 3', 'oom_kill 3', undefined],
  ['where nobody counts', '', '', undefined],
])('an engine that is killed %s is told as that', (_how, atStart, atEnd, fault) => {
  // Each call answers one read, so the start count must be queued before `followKills` and the end
  // count before `nameSignal`.
  const tellKills = (line: string) => vi.mocked(readFileSync).mockReturnValueOnce(`nr_free_pages 9\n${line}\n`)
  tellKills(atStart)
  const nameSignal = followKills()
  tellKills(atEnd)
  expect(faultIn(`The engine was ended by ${nameSignal('SIGKILL')}`)).toBe(fault)
})
