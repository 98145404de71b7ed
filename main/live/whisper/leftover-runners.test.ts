/*
 * Starts three real processes that all name the runner's script, and checks that only the one
 * outside this process's own tree is ended.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { CONFIG } from '@main/core/config'
import { expect, onTestFinished, test } from 'vitest'
import { endLeftoverRunners } from './leftover-runners'

function start(program: string, ...args: string[]) {
  const child = spawn(program, args, { stdio: ['ignore', 'pipe', 'ignore'] })
  onTestFinished(() => void child.kill('SIGKILL'))
  return child
}

test.runIf(process.platform === 'linux')('ends the runner that is left, no other program that knows it', async () => {
  // Begins with the launcher's path, which is how a runner is recognised.
  const script = `${CONFIG.whisperCpp.realtimeAppBinPath.Vulkan}.files/main.mjs`
  mkdirSync(dirname(script), { recursive: true })
  writeFileSync(script, `console.log('listening'); setTimeout(() => {}, 180_000)`)
  const ownRunner = start(process.execPath, script)
  const editor = start('tail', '-f', script)
  // The shell ends at once, and its output once the runner has ended, too.
  const left = start('sh', '-c', '"$0" "$1" &', process.execPath, script)
  // Listens before the runner is ended, or the event could be missed.
  const ended = once(left, 'close')
  // Output from all three proves that each program is running under its final command line before
  // the search begins.
  await Promise.all([ownRunner, editor, left].map(({ stdout }) => once(stdout, 'data')))
  await endLeftoverRunners()
  await ended
  expect([ownRunner.signalCode, editor.signalCode]).toEqual([null, null])
})
