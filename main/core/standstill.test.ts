/*
 * Watches two real shell processes, one spinning and one asleep, and checks that a process using
 * the processor is left alone however long it runs.
 */
import { spawn } from 'node:child_process'
import { expect, onTestFinished, test, vi } from 'vitest'
import { onStandstill } from './standstill'

test('a process that works is waited for, until it stands still', async () => {
  const watch = (script: string) => {
    const child = spawn('sh', ['-c', script])
    onTestFinished(() => void child.kill('SIGKILL'))
    const act = vi.fn()
    onTestFinished(onStandstill(() => child.pid, 2000, act))
    return { child, act }
  }
  const busy = watch('while :; do :; done')
  const idle = watch('exec sleep 600')
  await expect.poll(() => idle.act).toHaveBeenCalledOnce()
  expect(busy.act).not.toHaveBeenCalled()
  // Freezes the loop without ending it, so its processor time stops growing.
  busy.child.kill('SIGSTOP')
  await expect.poll(() => busy.act).toHaveBeenCalledOnce()
})
