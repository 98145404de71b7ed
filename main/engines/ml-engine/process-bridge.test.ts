/*
 * Starts child processes that run small scripts in the engine's place, to pin down how a one-shot
 * run ends: which sign of success or failure counts, what an abort does and which arguments the
 * child receives. The scripts report through say, as the engine does on its output. The last tests
 * turn to where the words are written and how the sherpa runtime is found.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { isInside } from '@main/core/files'
import { MlEngineAsrModelArch } from '@shared/models/ml-engine-models'
import { afterEach, expect, test, vi } from 'vitest'
import { fakeEngineCalls, installFakeEngine, isAlive } from '../../../tests/support/ml-engine'
import { type AsrRunOptions, asrBridge } from './file/asr-bridge'
import { recognize } from './file/recognize'
import type { RunPlan } from './file/run-plan'
import { ensureSherpaOnnxRuntimeEnv, findSherpaCApiLibPath } from './runtime'

const outputPath = join(CONFIG.dirs.appDir, 'result.json')
const WRITE_RESULT = `fs.writeFileSync(option('output'), '{"segments":[]}');`

function run(script: string, options?: Partial<AsrRunOptions>) {
  installFakeEngine(script)
  // A result left by an earlier run would hide that this one wrote none.
  rmSync(outputPath, { force: true })
  return asrBridge.run({ modelArch: MlEngineAsrModelArch.Transducer, inputPath: 'in.wav', outputPath, ...options })
}

// Runs after a failed test too, so that faked timers cannot stall the tests that follow.
afterEach(() => vi.useRealTimers())

// The first outcome counts: after "complete", neither an error line nor a bad exit changes it. The
// noise is one line that is no JSON and one that is JSON but no message.
test.each([
  ['exit code 0 without a last line', WRITE_RESULT],
  ['"complete" after noise', `${WRITE_RESULT} console.log('loading\\nnull'); say({ type: 'complete' }); linger()`],
  [
    'an error after "complete"',
    `${WRITE_RESULT} say({ type: 'complete' }); say({ type: 'error' }); process.exitCode = 1`,
  ],
])('%s is a success, reported when the engine has gone', async (_case, script) => {
  await expect(run(script)).resolves.toEqual({ segments: [] })
  // The lingering child goes only because the bridge ends it after "complete".
  expect(isAlive(fakeEngineCalls()[0]!.pid)).toBe(false)
})

// An error line outranks the exit code that follows it, and "complete" without a file fails when
// the result is read. Of the 901 characters on stderr the leading blank is dropped and 500 are
// quoted.
test.each([
  [`say({ type: 'error', message: 'no such model' }); process.exit(1)`, /^no such model$/],
  [`say({ type: 'error' }); linger()`, /^ml-engine ASR error$/],
  [`say({ type: 'complete' })`, /^Failed to read ASR output: Error: ENOENT/],
  [`console.error(' ' + 'x'.repeat(900)); process.exit(3)`, /^ml-engine exited with code 3: x{500}$/],
  [`${WRITE_RESULT} process.kill(process.pid, 'SIGKILL')`, /^ml-engine exited with SIGKILL$/],
])('%s fails the run', async (script, message) => {
  await expect(run(script)).rejects.toThrow(message)
})

test('a stop is a stop whatever the engine answers, and an engine that will not go is killed', async () => {
  // Only these two are faked; the child and its pipes go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const controller = new AbortController()
  const stubborn = `process.on('SIGTERM', () => {}); linger(); say({ type: 'progress', stage: 'started' })
    process.stdin.on('data', (line) => { ${WRITE_RESULT} say({ type: 'progress', stage: String(line) }) })`
  const stages: unknown[] = []
  // The first message triggers the abort, which sends the abort line and SIGTERM. The child
  // ignores the signal but echoes the line as a stage, and the clock then jumps the 5 s after
  // which it is killed.
  const onProgress = (_value: number, stage?: string) => {
    stages.push(stage)
    if (stage === 'started') controller.abort()
    else vi.advanceTimersByTime(5000)
  }
  // The child has written a valid result by then, and still the run fails as a stop.
  await expect(run(stubborn, { signal: controller.signal, onProgress })).rejects.toThrow('manual-stop')
  expect(stages).toEqual(['started', '{"type":"abort"}\n'])
  expect(isAlive(fakeEngineCalls()[0]!.pid)).toBe(false)

  // The signal is already aborted, so the run fails before a child is started.
  await expect(run('', { signal: controller.signal })).rejects.toThrow('manual-stop')
  expect(fakeEngineCalls()).toEqual([])
})

test('a zero reaches the command line, an empty text does not', async () => {
  // In floating point 0.032 * 9 is not exactly 0.288, and the digits are passed on unrounded.
  await run(WRITE_RESULT, { language: '', numThreads: 0, vadMinSilence: 0.032 * 9, vadFilePath: 'a b.json' })
  const given = ['--num-threads', '0', '--vad-min-silence', '0.28800000000000003', '--vad-file', 'a b.json']
  // Split at blanks, which is why the output path is added apart: it may contain some.
  const start = `--model-arch transducer --backend auto --input in.wav --output`.split(' ')
  expect(fakeEngineCalls()[0]!.args).toEqual([
    ...start,
    outputPath,
    '--sherpa-lib-path',
    findSherpaCApiLibPath(),
    ...given,
  ])
})

test('the words are written where no other account can read them', async () => {
  installFakeEngine(WRITE_RESULT)
  const engine = { modelArch: MlEngineAsrModelArch.Transducer } as RunPlan['engine']
  expect(await recognize({ model: '', engine, vad: {} }, { inputPath: 'in.wav' })).toEqual([])
  const { args } = fakeEngineCalls()[0]!
  // The path is chosen inside recognize, so the test reads it back from the arguments.
  expect(isInside(CONFIG.dirs.appDir, args[args.indexOf('--output') + 1]!)).toBe(true)
})

test('the runtime folder reaches the environment, and on Windows the front of the search path, once', () => {
  installFakeEngine('')
  const installed = join(CONFIG.dirs.binDir, 'sherpa-onnx-capi')
  // The empty entry between the two semicolons is dropped when the folder is put in front.
  const windows = { PATH: 'C:\\a;;C:\\b' }
  ensureSherpaOnnxRuntimeEnv('win32', windows)
  ensureSherpaOnnxRuntimeEnv('win32', windows)
  expect(windows).toEqual({ PATH: `${installed};C:\\a;C:\\b`, QM_SHERPA_RUNTIME_DIR: installed })

  // A folder that is already set wins over the installed one, once its blanks are trimmed.
  const elsewhere = { PATH: '/bin', QM_SHERPA_RUNTIME_DIR: ' /empty ' }
  expect(ensureSherpaOnnxRuntimeEnv('darwin', elsewhere)).toBe('/empty')
  expect(elsewhere.PATH).toBe('/bin')
  // The folder that was set holds no library, so the search goes on to the installed one.
  expect(findSherpaCApiLibPath('darwin', elsewhere)).toBe(join(installed, 'libsherpa-onnx-c-api.dylib'))

  rmSync(installed, { recursive: true })
  expect([ensureSherpaOnnxRuntimeEnv('linux', {}), findSherpaCApiLibPath('linux', {})]).toEqual(['', undefined])
})
