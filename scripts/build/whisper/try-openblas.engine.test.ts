/*
 * Runs the real speech engine on the benchmark recording to try the choice between the two
 * variants, first with both in order and then with one broken.
 */
import { cp, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { tinyModel } from '../../../tests/support/models'
import { whisperLibrary } from './library'
import { isOpenBlasBetter } from './try-openblas'

test('each library is timed; one that does not work on this machine is turned down, and set-up goes on', async () => {
  const said = vi.spyOn(process.stdout, 'write')
  const variants = await mkdtemp(join(tmpdir(), 'qm-variants-'))
  onTestFinished(() => rm(variants, { recursive: true }))
  // Both folders get the same library, so which one wins is chance. That is why only the message
  // with its times is checked.
  for (const variant of ['plain', 'openblas'])
    await cp(await whisperLibrary(), join(variants, variant), { recursive: true })
  await isOpenBlasBetter(variants, await tinyModel())
  expect(said).toHaveBeenLastCalledWith(expect.stringMatching(/OpenBLAS \(.* s with it, .* s without\)\n$/))

  // The trial's error is caught inside isOpenBlasBetter, which then answers false instead of
  // rejecting.
  await rm(join(variants, 'openblas', process.platform === 'darwin' ? 'libggml-cpu.dylib' : 'libggml-cpu.so'))
  expect(await isOpenBlasBetter(variants, await tinyModel())).toBe(false)
})
