import { mkdtempSync, type readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { isFresh, unlessFresh } from './setup/freshness.mjs'

const processor = vi.hoisted(() => ({ flags: '' }))

vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>()
  const read = (...[path, options]: Parameters<typeof readFileSync>) =>
    path === '/proc/cpuinfo' ? `flags\t\t: ${processor.flags}\n` : fs.readFileSync(path, options)
  return { ...fs, readFileSync: read }
})

test.runIf(process.platform === 'linux')(
  'the engines are built anew for a processor with other instructions, and not for a newer kernel',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'qm-build-'))
    onTestFinished(() => rmSync(folder, { recursive: true }))
    processor.flags = 'fpu sse2 avx2'
    await unlessFresh(folder, 'archives', async () => {})
    processor.flags = 'fpu sse2 avx2 user_shstk'
    expect(isFresh(folder, 'archives')).toBe(true)
    processor.flags = 'fpu sse2 avx2 avx512f'
    expect(isFresh(folder, 'archives')).toBe(false)
  },
)
