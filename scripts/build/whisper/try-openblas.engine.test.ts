import { cp, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { tinyModel } from '../../../tests/support/models'
import { whisperLibrary } from './library'
import { isOpenBlasBetter } from './try-openblas'

test('a library that does not work on this machine is turned down, and set-up goes on', async () => {
  const variants = await mkdtemp(join(tmpdir(), 'qm-variants-'))
  onTestFinished(() => rm(variants, { recursive: true }))
  for (const variant of ['plain', 'openblas'])
    await cp(await whisperLibrary(), join(variants, variant), { recursive: true })
  await rm(join(variants, 'openblas', process.platform === 'darwin' ? 'libggml-cpu.dylib' : 'libggml-cpu.so'))
  expect(await isOpenBlasBetter(variants, await tinyModel())).toBe(false)
})
