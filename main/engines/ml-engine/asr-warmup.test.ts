/*
 * Runs the warm-up against a fake engine that acts out a small script, and checks that
 * simultaneous requests for one model share a single process and its outcome, whether that is
 * success, an exit code or a kill.
 */
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { expect, test } from 'vitest'
import { fakeEngineCalls, installFakeEngine } from '../../../tests/support/ml-engine'
import { warmupAsrModel } from './asr-warmup'
import { isAsrWarmupRunning, waitForAsrWarmup } from './warmup-registry'

const model = MlEngineAsrModel.Parakeet

test.each([
  ['', { ok: true, stages: ['offline'] }],
  ['process.exit(3)', { ok: false, stages: [], detail: 'ASR model warmup exited with code 3' }],
  [`console.error('bad\\nmodel'); process.exit(1)`, { ok: false, stages: [], detail: 'bad\nmodel' }],
  ['process.kill(process.pid)', { ok: false, stages: [], detail: 'ASR model warmup was terminated' }],
])('two requests share one process and both get its outcome: %s', async (script, value) => {
  installFakeEngine(script)
  const answers = await Promise.all([
    warmupAsrModel(model),
    warmupAsrModel(model),
    waitForAsrWarmup(),
    waitForAsrWarmup(model),
    waitForAsrWarmup('another'),
  ])
  // A waiter gets true when a warm-up was running for it; `another` has none, hence the false at
  // the end.
  expect(answers).toEqual([{ type: 'success', value }, { type: 'success', value }, true, true, false])
  expect(fakeEngineCalls()).toHaveLength(1)
  expect(isAsrWarmupRunning(model)).toBe(false)
})
