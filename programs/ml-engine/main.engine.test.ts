/*
 * Runs the installed engine as a process of its own and checks what only that can show: exit
 * codes, output streams, signals, and whether a result file appears. The detection runs share half
 * an hour of noise, long enough that a run is still busy when a test ends it. They also share one
 * output path, and since no run here may finish, a file found there means failure.
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { beforeAll, expect, test } from 'vitest'
import { installMlEngine, installSmallModel, TEST_TRANSDUCER } from '../../tests/support/ml-engine'
import { noise, writeSamples } from '../../tests/support/samples'

const engine = CONFIG.libs.mlEngineBin
const output = join(CONFIG.dirs.appDir, 'result.json')
let longDetection: string[]

beforeAll(async () => {
  await installMlEngine()
  const input = writeSamples('long.wav', noise(16_000 * 1800, 0.1))
  longDetection = ['vad', '--vad-mode', 'silero', '--input', input, '--output', output]
})

test('a warm-up says which options it could not use, and why it failed', () => {
  const warmUp = (...args: string[]) =>
    spawnSync(engine, ['asr-warmup', '--model-dir', installSmallModel(TEST_TRANSDUCER), ...args], { encoding: 'utf8' })
  // An unknown option only earns a warning, whereas a value that cannot be used ends the run with
  // code 2.
  expect(warmUp('--model-arch', 'transducer', '--colour', 'red')).toMatchObject({
    status: 0,
    stderr: 'WARN These options have no effect here: --colour\n',
  })
  expect(warmUp('--model-arch', 'transducer', '--backend', 'coreml')).toMatchObject({ status: 2 })
  // The transducer's folder has an encoder and a decoder, so the check gets as far as the first
  // tokenizer file.
  expect(warmUp('--model-arch', 'qwen3-asr')).toMatchObject({
    status: 1,
    stderr: expect.stringContaining('vocab.json'),
  })
})

test('a damaged voice detector is an error, not a file without speech', () => {
  const damaged = join(CONFIG.dirs.appDir, 'silero.onnx')
  writeFileSync(damaged, '<html>Not found</html>')
  const { status, stdout } = spawnSync(engine, [...longDetection, '--vad-model', damaged], { encoding: 'utf8' })
  expect([status, JSON.parse(stdout).type, existsSync(output)]).toEqual([1, 'error', false])
})

test('the abort line ends a run without a result', async () => {
  const child = spawn(engine, longDetection)
  child.stdin.write('{"type":"abort"}\n')
  // A null code with a signal name means that the signal ended the process, not an exit of its
  // own.
  expect(await once(child, 'exit')).toEqual([null, 'SIGTERM'])
  expect(existsSync(output)).toBe(false)
})

// The shell runs the engine in the background and waits, so that the two stay separate processes
// and one can be killed without the other.
test('it dies with a parent that was killed', async () => {
  // The engine writes to our pipe, not its parent's, so only the watch can end it; the pipe closes when it has gone.
  const parent = spawn('sh', ['-c', '"$@" & wait', 'sh', engine, ...longDetection])
  // The first output proves that the engine is running before its parent goes.
  await once(parent.stdout, 'data')
  parent.kill('SIGKILL')
  // `resume` discards further output, as a stream with unread data would not get to its `close`.
  await once(parent.stdout.resume(), 'close')
  expect(existsSync(output)).toBe(false)
})
